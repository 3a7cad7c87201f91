get_property(allFolders GLOBAL PROPERTY MESHLOOM_FOLDERS)
meshloom_tests(rigging FOLDERS ${allFolders})
