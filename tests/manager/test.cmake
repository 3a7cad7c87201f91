meshloom_tests(manager
  FOLDERS fbxkit/manager fbxkit/object fbxkit/foundation fbxkit/mathematics fbxkit/platform)
meshloom_uses_test_plugin(test_manager)
