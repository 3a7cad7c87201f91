# Each folder of the house is an object library that sees only the headers of
# the folders it names. Headers are included by their path from the root
# ("fbxkit/foundation/path.h"), so every folder gets an include directory of
# its own that holds nothing but a link to that folder.

set(MESHLOOM_INCLUDE_ROOT ${CMAKE_BINARY_DIR}/include)

function(meshloom_target_name folder result)
  string(REPLACE "/" "_" name ${folder})
  set(${result} ${name} PARENT_SCOPE)
endfunction()

function(meshloom_header_target folder)
  meshloom_target_name(${folder} name)
  if(TARGET ${name}_headers)
    return()
  endif()
  set(root ${MESHLOOM_INCLUDE_ROOT}/${name})
  get_filename_component(parent ${root}/${folder} DIRECTORY)
  file(MAKE_DIRECTORY ${parent})
  if(NOT EXISTS ${root}/${folder})
    file(CREATE_LINK ${CMAKE_SOURCE_DIR}/${folder} ${root}/${folder} SYMBOLIC)
  endif()
  add_library(${name}_headers INTERFACE)
  target_include_directories(${name}_headers INTERFACE ${root})
endfunction()

# meshloom_folder(fbxkit/object
#   USES fbxkit/foundation     headers that this folder's own headers include
#   PEERS fbxkit/geometry      headers that only its sources include
#   LIBRARIES ZLIB::ZLIB)
function(meshloom_folder folder)
  cmake_parse_arguments(ARG "" "" "USES;PEERS;LIBRARIES" ${ARGN})
  meshloom_target_name(${folder} name)
  file(GLOB sources CONFIGURE_DEPENDS ${CMAKE_SOURCE_DIR}/${folder}/*.cpp)
  meshloom_header_target(${folder})
  foreach(used IN LISTS ARG_USES)
    meshloom_header_target(${used})
    meshloom_target_name(${used} usedName)
    target_link_libraries(${name}_headers INTERFACE ${usedName}_headers)
  endforeach()
  if(NOT sources)
    add_library(${name} INTERFACE)
    target_link_libraries(${name} INTERFACE ${name}_headers)
    return()
  endif()
  add_library(${name} OBJECT ${sources})
  target_link_libraries(${name} PUBLIC ${name}_headers)
  foreach(peer IN LISTS ARG_PEERS)
    meshloom_header_target(${peer})
    meshloom_target_name(${peer} peerName)
    target_link_libraries(${name} PRIVATE ${peerName}_headers)
  endforeach()
  target_link_libraries(${name} PUBLIC ${ARG_LIBRARIES})
  target_precompile_headers(${name} PRIVATE ${CMAKE_SOURCE_DIR}/cmake/standard_library.h)
  set_property(GLOBAL APPEND PROPERTY MESHLOOM_FOLDERS ${name})
endfunction()
