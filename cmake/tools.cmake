# Faster builds with ccache and mold if they are installed; options for sanitizers and debugging.
find_program(CCACHE ccache)
if(CCACHE)
  # Shares one cache between all checkouts in the same folder. Precompiled headers need these sloppiness settings and a checksum,
  # since the compiler never writes the same file twice.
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
  add_link_options(-fuse-ld=mold)                      # never with --icf=all, which merges equal functions, so that their addresses no longer differ
endif()
if(SANITIZE)
  # The disabled checks slow down the compilation of large files, and what they find ends the program anyway.
  set(sanitizers -fsanitize=address,undefined -fno-sanitize=null,alignment,object-size,pointer-overflow,vptr
    -fno-omit-frame-pointer -fno-sanitize-recover=undefined
    -U__SANITIZE_ADDRESS__)                             # undefined, so that precompiled headers can be shared; no header needs it
  add_link_options(-fsanitize=address,undefined)
  file(GLOB_RECURSE sanitized src/*.cpp server/*.cpp tests/*.cpp)
  if(NOT SANITIZE STREQUAL ON)
    list(FILTER sanitized INCLUDE REGEX "${SANITIZE}")
  endif()
  set_source_files_properties(${sanitized} PROPERTIES COMPILE_OPTIONS "${sanitizers}")
  # When optimising, g++ 12 reports a false use after scope in REGISTER(FillBar).
  list(FILTER sanitized INCLUDE REGEX "/engine/interface/")
  set_property(SOURCE ${sanitized} APPEND PROPERTY COMPILE_OPTIONS -fno-sanitize-address-use-after-scope)
endif()
set(STEP OFF CACHE STRING "A regular expression of sources that are compiled for debugging, with local variables")
if(STEP)
  file(GLOB_RECURSE stepped src/*.cpp server/*.cpp tests/*.cpp)
  list(FILTER stepped INCLUDE REGEX "${STEP}")
  set_property(SOURCE ${stepped} APPEND PROPERTY COMPILE_OPTIONS -O0 -g)
endif()
