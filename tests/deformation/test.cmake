meshloom_tests(deformation)
