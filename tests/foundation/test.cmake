meshloom_tests(foundation FOLDERS fbxkit/foundation fbxkit/platform)
