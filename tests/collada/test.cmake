get_property(allFolders GLOBAL PROPERTY MESHLOOM_FOLDERS)
meshloom_tests(collada FOLDERS ${allFolders} SUPPORT fbx_file_writer.cpp)
