meshloom_tests(fuzz SUPPORT fbx_file_writer.cpp)
target_sources(test_fuzz PRIVATE 
  ${PROJECT_SOURCE_DIR}/fuzz/targets.cpp ${PROJECT_SOURCE_DIR}/fuzz/seeds.cpp ${PROJECT_SOURCE_DIR}/fuzz/format_seeds.cpp)
target_compile_definitions(test_fuzz PRIVATE MESHLOOM_FOUND_CASES="${PROJECT_SOURCE_DIR}/fuzz/found")
