# Compiler, linker and cache settings that hold for every target.

set(CMAKE_CXX_STANDARD 20)
set(CMAKE_CXX_STANDARD_REQUIRED ON)
set(CMAKE_CXX_EXTENSIONS OFF)
set(CMAKE_EXPORT_COMPILE_COMMANDS ON)
set(CMAKE_LINK_DEPENDS_NO_SHARED ON)      # an edit in a library doesn't relink everything above it
set(CMAKE_LIBRARY_OUTPUT_DIRECTORY "${CMAKE_BINARY_DIR}/Program/Frameworks")      # that one folder is the whole installation
set(CMAKE_RUNTIME_OUTPUT_DIRECTORY "${CMAKE_BINARY_DIR}/bin")
set(CMAKE_BUILD_RPATH_USE_ORIGIN ON)      # programs find the libraries wherever both are copied

if(NOT CMAKE_BUILD_TYPE)
    set(CMAKE_BUILD_TYPE Debug CACHE STRING "" FORCE)
endif()

# Debug is for daily work and the tests: assertions and leak detector on, renderers at a usable speed.
set(CMAKE_CXX_FLAGS_DEBUG "-O1 -g1")
set(CMAKE_C_FLAGS_DEBUG "-O1 -g1")
set(CMAKE_CXX_FLAGS_RELEASE "-O2")
set(CMAKE_C_FLAGS_RELEASE "-O2")

# -fPIC for executables too, or they couldn't share the precompiled header.
add_compile_options(-fPIC -pthread -march=x86-64-v2 -Wall -Wextra -Wno-multichar -Wno-unused-parameter -Wno-missing-field-initializers
                    -ffile-prefix-map=${CMAKE_SOURCE_DIR}/=)
add_link_options(-fuse-ld=mold -Wl,-Bsymbolic-functions)
add_compile_definitions("$<IF:$<CONFIG:Debug>,DEBUG=1;_DEBUG=1,NDEBUG=1;_NDEBUG=1>")

# One such build serves the tests and the fuzzer (./sanitize, ./fuzz), which finds its way by the counters.
set(KORVANE_SANITIZE OFF CACHE STRING "ON: build with the address and undefined-behaviour sanitizers; THREADS: with the thread sanitizer")
if(KORVANE_SANITIZE STREQUAL "THREADS")
    add_compile_options(-fsanitize=thread -fno-omit-frame-pointer)
    add_link_options(-fsanitize=thread)
elseif(KORVANE_SANITIZE)
    add_compile_options(-fsanitize=address,undefined -fno-omit-frame-pointer -fsanitize-coverage=inline-8bit-counters,pc-table,trace-cmp)
    execute_process(COMMAND ${CMAKE_CXX_COMPILER} -print-runtime-dir OUTPUT_VARIABLE KORVANE_SANITIZER_FOLDER OUTPUT_STRIP_TRAILING_WHITESPACE)
    # Bound at once: functions that choose their form for the processor call into the sanitizers before the loader is through.
    add_link_options(-fsanitize=address,undefined -shared-libsan -Wl,-z,now -Wl,-rpath,${KORVANE_SANITIZER_FOLDER})
endif()

option(KORVANE_BENCHMARKS "Build the benchmark program" OFF)

# The cache works across folders: a fresh clone on a machine that has built before takes a fraction of the time.
if(CMAKE_CXX_COMPILER_ID STREQUAL "Clang")
    set(CMAKE_CXX_COMPILE_OPTIONS_USE_PCH -Xclang -include-pch -Xclang <PCH_FILE>)
    add_compile_options("SHELL:-Xclang -fno-pch-timestamp")
    set(CMAKE_CXX_COMPILER_LAUNCHER /usr/bin/env CCACHE_BASEDIR=${CMAKE_SOURCE_DIR} CCACHE_NOHASHDIR=1 CCACHE_PCH_EXTSUM=1
        CCACHE_SLOPPINESS=pch_defines,time_macros,include_file_mtime,include_file_ctime ccache)
endif()
