meshloom_tests(fbx6 SUPPORT fbx_file_writer.cpp)
target_compile_definitions(test_fbx6 PRIVATE MESHLOOM_SAMPLES="${MESHLOOM_SAMPLES}"
  MESHLOOM_EXAMPLES="${PROJECT_SOURCE_DIR}/examples/scenes")
