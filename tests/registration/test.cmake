meshloom_tests(registration)
target_compile_definitions(test_registration PRIVATE MESHLOOM_CLASSES="${PROJECT_SOURCE_DIR}/fbxkit")

# A program that links nothing but meshloom_model. The sails turn once in four seconds.
add_test(NAME node_at_time COMMAND node_at_time ${PROJECT_SOURCE_DIR}/examples/scenes/windmill.fbx Sails 0.5)
set_tests_properties(node_at_time PROPERTIES
  PASS_REGULAR_EXPRESSION "^Sails is at .0, 400, 105., turned by .-?0, -?0, 45. degrees\n$")
