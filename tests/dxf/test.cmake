meshloom_tests(dxf SUPPORT fbx_file_writer.cpp)
