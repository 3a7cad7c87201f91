meshloom_tests(rigging)
