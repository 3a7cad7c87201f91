meshloom_tests(alembic SUPPORT fbx_file_writer.cpp)
