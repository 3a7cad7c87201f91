meshloom_tests(loader SUPPORT fbx_file_writer.cpp)
target_compile_definitions(test_loader PRIVATE MESHLOOM_SAMPLES="${MESHLOOM_SAMPLES}")

# Anything else could stand in the way of what a host or its other libraries have.
if(UNIX AND NOT APPLE)
  add_test(NAME loader_exports_its_interface_only COMMAND sh -c
    "! ${CMAKE_NM} -D --defined-only $<TARGET_FILE:meshloom> | grep -vE ' (loadFbxMemory|freeFbxMemory|_ZN12FbxIOSetting.*)$'")
endif()
