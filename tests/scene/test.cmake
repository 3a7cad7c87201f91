meshloom_tests(scene)
