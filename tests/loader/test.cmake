meshloom_tests(loader SUPPORT fbx_file_writer.cpp)
target_compile_definitions(test_loader PRIVATE MESHLOOM_SAMPLES="${MESHLOOM_SAMPLES}")

# Anything else could stand in the way of what a host or its other libraries have.
if(UNIX AND NOT APPLE)
  add_test(NAME loader_exports_its_interface_only COMMAND sh -c
    "! ${CMAKE_NM} -D --defined-only $<TARGET_FILE:meshloom> | grep -vE ' (loadFbxMemory|freeFbxMemory|_ZN12FbxIOSetting.*)$'")
endif()

enable_language(C)
add_executable(host_in_c ${CMAKE_CURRENT_SOURCE_DIR}/loader/host.c)
target_compile_options(host_in_c PRIVATE -std=c99 -pedantic-errors)
target_link_libraries(host_in_c PRIVATE meshloom)
add_test(NAME host_in_c COMMAND host_in_c ${PROJECT_SOURCE_DIR}/examples/scenes/crate.fbx)
