# Compiler cache, linker and warnings for all targets.

find_program(CCACHE ccache)
if(CCACHE)
  # Relative paths and no directory in the hash: a second work tree finds what the first one compiled.
  set(CMAKE_CXX_COMPILER_LAUNCHER
    ${CMAKE_COMMAND} -E env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 ${CCACHE})
endif()

find_program(LLD ld.lld)
if(LLD)
  add_link_options(-fuse-ld=lld)
endif()

add_compile_options(-Wall -Wextra)
if(QUARNEL_WERROR)
  add_compile_options(-Werror)
endif()
add_link_options(-Wl,--no-undefined)

if(QUARNEL_SANITIZE)
  add_compile_options(-fsanitize=${QUARNEL_SANITIZE} -fno-omit-frame-pointer)
  add_link_options(-fsanitize=${QUARNEL_SANITIZE})
endif()

# With Ninja, CMake 3.25 does not look for Q_OBJECT and forms in files that were added since the last build. So
# every configuration makes it look again.
file(GLOB_RECURSE timestamps ${CMAKE_BINARY_DIR}/timestamp)
if(timestamps)
  file(REMOVE ${timestamps})
endif()
