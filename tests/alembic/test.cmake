get_property(allFolders GLOBAL PROPERTY MESHLOOM_FOLDERS)
meshloom_tests(alembic FOLDERS ${allFolders} SUPPORT fbx_file_writer.cpp)
