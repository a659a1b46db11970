# Quicker builds where the tools are there, and the sanitizer option.
find_program(CCACHE ccache)
if(CCACHE)
  # one cache for all checkouts below the same folder; precompiled headers need the sloppiness, and a sum to be known by,
  # since the compiler never makes the same one twice
  cmake_path(GET CMAKE_SOURCE_DIR PARENT_PATH above)
  set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env CCACHE_BASEDIR=${above} CCACHE_NOHASHDIR=1 CCACHE_PCH_EXTSUM=1
    CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime ${CCACHE})
  add_compile_options(-fpch-preprocess)
endif()
function(share_precompiled_headers target header)
  set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${header})
  file(SHA256 ${CMAKE_SOURCE_DIR}/${header} sum)
  file(WRITE ${CMAKE_BINARY_DIR}/CMakeFiles/${target}.dir/cmake_pch.hxx.gch.sum
    "${sum} ${CMAKE_CXX_COMPILER_VERSION} ${CMAKE_BUILD_TYPE}")
endfunction()
find_program(MOLD mold)
if(MOLD)
  add_link_options(-fuse-ld=mold)                      # never with --icf=all: equal operations would become one
endif()
if(SANITIZE)
  # What is left out makes large files much slower to compile, and ends the program anyway.
  set(sanitizers -fsanitize=address,undefined -fno-sanitize=null,alignment,object-size,pointer-overflow,vptr
    -fno-omit-frame-pointer -fno-sanitize-recover=undefined
    -U__SANITIZE_ADDRESS__)                             # no header asks, and without it the precompiled ones serve here too
  add_link_options(-fsanitize=address,undefined)
  file(GLOB_RECURSE sanitized src/*.cpp server/*.cpp tests/*.cpp)
  if(NOT SANITIZE STREQUAL ON)
    list(FILTER sanitized INCLUDE REGEX "${SANITIZE}")
  endif()
  set_source_files_properties(${sanitized} PROPERTIES COMPILE_OPTIONS "${sanitizers}")
  # Optimised, REGISTER(FillBar) looks to g++ 12 as if it used a temporary after its end.
  list(FILTER sanitized INCLUDE REGEX "/engine/interface/")
  set_property(SOURCE ${sanitized} APPEND PROPERTY COMPILE_OPTIONS -fno-sanitize-address-use-after-scope)
endif()
set(STEP OFF CACHE STRING "A regular expression of the sources to step through with a debugger: only they keep their local variables")
if(STEP)
  file(GLOB_RECURSE stepped src/*.cpp server/*.cpp tests/*.cpp)
  list(FILTER stepped INCLUDE REGEX "${STEP}")
  set_property(SOURCE ${stepped} APPEND PROPERTY COMPILE_OPTIONS -O0 -g)
endif()
