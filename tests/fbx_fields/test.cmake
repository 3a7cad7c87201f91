meshloom_tests(fbx_fields SUPPORT fbx_file_writer.cpp)
