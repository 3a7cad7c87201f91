meshloom_tests(fbx7 SUPPORT fbx_file_writer.cpp)
target_compile_definitions(test_fbx7 PRIVATE MESHLOOM_SAMPLES="${MESHLOOM_SAMPLES}")
