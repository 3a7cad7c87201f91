meshloom_tests(collada SUPPORT fbx_file_writer.cpp)
