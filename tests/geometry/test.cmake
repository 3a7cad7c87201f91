meshloom_tests(geometry)
