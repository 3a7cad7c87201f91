get_property(allFolders GLOBAL PROPERTY MESHLOOM_FOLDERS)
meshloom_tests(obj FOLDERS ${allFolders} SUPPORT fbx_file_writer.cpp)
