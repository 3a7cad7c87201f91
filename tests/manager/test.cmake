meshloom_tests(manager
  FOLDERS fbxkit/manager fbxkit/object fbxkit/foundation fbxkit/platform)
