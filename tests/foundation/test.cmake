meshloom_tests(foundation FOLDERS fbxkit/foundation fbxkit/mathematics fbxkit/platform)
