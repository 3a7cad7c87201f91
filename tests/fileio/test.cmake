get_property(allFolders GLOBAL PROPERTY MESHLOOM_FOLDERS)
    meshloom_tests(fileio FOLDERS ${allFolders} SUPPORT fbx_file_writer.cpp)
meshloom_uses_test_plugin(test_fileio)
