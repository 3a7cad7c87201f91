meshloom_tests(fuzz SUPPORT fbx_file_writer.cpp)
foreach(source IN ITEMS targets seeds format_seeds scene_maker scene_steps)
  target_sources(test_fuzz PRIVATE ${PROJECT_SOURCE_DIR}/fuzz/${source}.cpp)
endforeach()
target_compile_definitions(test_fuzz PRIVATE MESHLOOM_FOUND_CASES="${PROJECT_SOURCE_DIR}/fuzz/found"
    MESHLOOM_FBX_READERS="${PROJECT_SOURCE_DIR}/fbxkit/fileio/fbx")
