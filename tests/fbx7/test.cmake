get_property(allFolders GLOBAL PROPERTY MESHLOOM_FOLDERS)
meshloom_tests(fbx7 FOLDERS ${allFolders} SUPPORT fbx_file_writer.cpp)
target_compile_definitions(test_fbx7 PRIVATE MESHLOOM_SAMPLES="${MESHLOOM_SAMPLES}")
