meshloom_tests(shading)
