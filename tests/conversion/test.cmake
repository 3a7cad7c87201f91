meshloom_tests(conversion)
