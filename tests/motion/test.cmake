meshloom_tests(motion SUPPORT fbx_file_writer.cpp)
