meshloom_tests(object FOLDERS fbxkit/object fbxkit/foundation fbxkit/mathematics fbxkit/platform)
