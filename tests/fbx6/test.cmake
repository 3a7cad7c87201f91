get_property(allFolders GLOBAL PROPERTY MESHLOOM_FOLDERS)
meshloom_tests(fbx6 FOLDERS ${allFolders} SUPPORT fbx_file_writer.cpp)
target_compile_definitions(test_fbx6 PRIVATE MESHLOOM_SAMPLES="${MESHLOOM_SAMPLES}"
  MESHLOOM_EXAMPLES="${CMAKE_SOURCE_DIR}/examples/scenes")
