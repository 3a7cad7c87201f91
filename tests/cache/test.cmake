meshloom_tests(cache SUPPORT fbx_file_writer.cpp)
