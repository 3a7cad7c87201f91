get_property(allFolders GLOBAL PROPERTY MESHLOOM_FOLDERS)
meshloom_tests(fuzz FOLDERS ${allFolders} SUPPORT fbx_file_writer.cpp)
target_sources(test_fuzz PRIVATE ${CMAKE_SOURCE_DIR}/fuzz/targets.cpp ${CMAKE_SOURCE_DIR}/fuzz/seeds.cpp)
target_compile_definitions(test_fuzz PRIVATE MESHLOOM_FOUND_CASES="${CMAKE_SOURCE_DIR}/fuzz/found")
