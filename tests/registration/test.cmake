meshloom_tests(registration)
target_compile_definitions(test_registration PRIVATE MESHLOOM_CLASSES="${PROJECT_SOURCE_DIR}/fbxkit")
