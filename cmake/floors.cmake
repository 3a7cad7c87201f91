# Each folder of the house sees only the headers of the folders that its
# CMakeLists.txt names:
#
#   meshloom_folder(fbxkit/geometry
#     USES fbxkit/manager fbxkit/scene    whose headers its own headers include
#     PEERS fbxkit/shading                whose headers only its sources include
#     LIBRARIES ZLIB::ZLIB)               what it links to
#
# USES is passed on: who uses geometry sees the headers of manager and scene as
# well. PEERS isn't, so folders may be peers of each other.
#
# Headers are included by their path from the root ("fbxkit/geometry/mesh.h").
# Hence every folder gets an include directory of its own, which holds nothing
# but links to its headers.

function(meshloom_target_name folder result)
  string(REPLACE "/" "_" name ${folder})
  set(${result} ${name} PARENT_SCOPE)
endfunction()

function(meshloom_header_target folder)
  meshloom_target_name(${folder} name)
  if(TARGET ${name}_headers)
    return()
  endif()
  set(root ${PROJECT_BINARY_DIR}/headers/${name})
  file(REMOVE_RECURSE ${root})
  file(MAKE_DIRECTORY ${root}/${folder})
  file(GLOB headers CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/${folder}/*.h)
  foreach(header IN LISTS headers)
    get_filename_component(file ${header} NAME)
    file(CREATE_LINK ${header} ${root}/${folder}/${file} SYMBOLIC)
  endforeach()
  add_library(${name}_headers INTERFACE)
  target_include_directories(${name}_headers INTERFACE ${root})
endfunction()

function(meshloom_folder folder)
  cmake_parse_arguments(ARG "" "" "USES;PEERS;LIBRARIES" ${ARGN})
  meshloom_target_name(${folder} name)
  file(GLOB sources CONFIGURE_DEPENDS ${PROJECT_SOURCE_DIR}/${folder}/*.cpp)
  add_library(${name} OBJECT ${sources})
  meshloom_header_target(${folder})
  target_link_libraries(${name} PUBLIC ${name}_headers ${ARG_LIBRARIES})
  foreach(used IN LISTS ARG_USES)
    meshloom_header_target(${used})
    meshloom_target_name(${used} usedName)
    target_link_libraries(${name}_headers INTERFACE ${usedName}_headers)
  endforeach()
  foreach(peer IN LISTS ARG_PEERS)
    meshloom_header_target(${peer})
    meshloom_target_name(${peer} peerName)
    target_link_libraries(${name} PRIVATE ${peerName}_headers)
  endforeach()

  # All folders share the precompiled header of the first.
  get_property(folders GLOBAL PROPERTY MESHLOOM_FOLDERS)
  if(folders)
    list(GET folders 0 first)
    target_precompile_headers(${name} REUSE_FROM ${first})
  else()
    target_precompile_headers(${name} PRIVATE ${PROJECT_SOURCE_DIR}/cmake/standard_library.h)
  endif()
  set_property(GLOBAL APPEND PROPERTY MESHLOOM_FOLDERS ${name})
endfunction()
