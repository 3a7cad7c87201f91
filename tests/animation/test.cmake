meshloom_tests(animation)
