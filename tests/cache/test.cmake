get_property(allFolders GLOBAL PROPERTY MESHLOOM_FOLDERS)
    meshloom_tests(cache FOLDERS ${allFolders} SUPPORT fbx_file_writer.cpp)
