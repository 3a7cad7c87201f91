meshloom_tests(zip SUPPORT fbx_file_writer.cpp)
