meshloom_tests(obj SUPPORT fbx_file_writer.cpp)
