meshloom_tests(studio3ds SUPPORT fbx_file_writer.cpp)
