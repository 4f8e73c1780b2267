# The few words with which a folder says what it is. Sources are found by themselves: a new .cpp file needs no entry.
#
#   korvane_library (NAME [LINKS libraries...] [PRIVATE libraries...])    a shared library of this folder's sources
#   korvane_part    (NAME FOLDERS folders... [SEES parts...] LINKS libraries...)   folders of a larger library; see korvane3/
#   korvane_program (NAME BUNDLE bundle LINKS libraries...)              an executable of this folder's main.cpp
#   korvane_tool    (NAME LINKS libraries...)                            a program for the build, in the subfolder of its name
#   korvane_tests   (NAME [FOLDER folder] LINKS libraries...)            the tests in a folder; a library makes its own
#   korvane_pixel_loops (NAME)                                           a library whose loops over pixels count
#
# A header is included as <folder/File.h>. Each target sees only the folders of the libraries that it links, so an
# include that goes up a floor doesn't compile; linking upwards is refused here.

set(KORVANE_BUNDLES "${CMAKE_BINARY_DIR}/Program")
set(KORVANE_RESOURCES "${KORVANE_BUNDLES}/Korvane 3.0.app/Contents/Resources")

# All that a user needs: the programs and what is shipped with them, and in the end a list of it, by which updates know what is the user's.
add_custom_target(installation ALL
    COMMAND sh "${CMAKE_CURRENT_LIST_DIR}/list-delivered" "${KORVANE_BUNDLES}" "${KORVANE_RESOURCES}/Delivered.txt"
    COMMENT "Listing what is delivered" VERBATIM)

# Makes `folder` visible as <NAME/...> in an include folder of its own and returns that folder.
function(korvane_include_root variable root name folder)
    set(path "${CMAKE_BINARY_DIR}/include/${root}")
    file(MAKE_DIRECTORY "${path}")
    if(NOT EXISTS "${path}/${name}")
        file(CREATE_LINK "${folder}" "${path}/${name}" SYMBOLIC)
    endif()
    set(${variable} "${path}" PARENT_SCOPE)
endfunction()

function(korvane_check_links target)
    foreach(library IN LISTS ARGN)
        if(NOT TARGET ${library} AND NOT library MATCHES "^-l")
            message(FATAL_ERROR "${target} links ${library}, which isn't below it: see the order in CMakeLists.txt")
        endif()
    endforeach()
endfunction()

function(korvane_sources variable)
    set(found)
    foreach(folder IN LISTS ARGN)
        file(GLOB_RECURSE files RELATIVE "${folder}" CONFIGURE_DEPENDS "${folder}/*.cpp")
        list(FILTER files EXCLUDE REGEX "(^|/)((tests|fuzz)/|main\\.cpp$)")
        list(TRANSFORM files PREPEND "${folder}/")
        list(APPEND found ${files})
    endforeach()
    set(${variable} ${found} PARENT_SCOPE)
endfunction()

# Leaves these out of what a package links to: the LateLibraries.cpp of the folder loads them when they are needed. The search for leaks can
# fail over what was loaded late.
function(korvane_load_late package)
    if(KORVANE_SANITIZE)
        return()
    endif()
    get_target_property(files ${package} INTERFACE_LINK_LIBRARIES)
    foreach(file IN LISTS files)
        string(REGEX REPLACE "^.*/lib([a-z]+)[^/]*$" "\\1" name "${file}")
        if(name IN_LIST ARGN)
            execute_process(COMMAND ${CMAKE_OBJDUMP} -p "${file}" OUTPUT_VARIABLE about COMMAND_ERROR_IS_FATAL ANY)
            string(REGEX MATCH "SONAME +([^ \n]+)" found "${about}")
            set_property(SOURCE LateLibraries.cpp APPEND PROPERTY COMPILE_DEFINITIONS "LATE_${name}=\"${CMAKE_MATCH_1}\"")
            list(REMOVE_ITEM files "${file}")
        endif()
    endforeach()
    set_property(TARGET ${package} PROPERTY INTERFACE_LINK_LIBRARIES ${files})
endfunction()

function(korvane_library name)
    cmake_parse_arguments(PARSE_ARGV 1 arg "" "" "LINKS;PRIVATE")
    korvane_check_links(${name} ${arg_LINKS} ${arg_PRIVATE})
    korvane_sources(sources "${CMAKE_CURRENT_SOURCE_DIR}")
    if(NOT sources)
        file(WRITE "${CMAKE_CURRENT_BINARY_DIR}/empty.cpp" "")
        set(sources "${CMAKE_CURRENT_BINARY_DIR}/empty.cpp")
    endif()
    add_library(${name} SHARED ${sources})
    korvane_include_root(root ${name} ${name} "${CMAKE_CURRENT_SOURCE_DIR}")
    target_include_directories(${name} PUBLIC "${root}")
    target_link_libraries(${name} PUBLIC ${arg_LINKS} PRIVATE ${arg_PRIVATE})
    target_precompile_headers(${name} REUSE_FROM toolkit_pch)
    korvane_tests(${name}_tests LINKS ${name} ${arg_PRIVATE})
endfunction()

# Loops are vectorised in Debug builds too, for which the formulas in them must be inlined. No product and sum in one step: only
# some processors have it, and it rounds otherwise.
function(korvane_pixel_loops name)
    if(KORVANE_SANITIZE)    # checked loops aren't vectorised, and the fuzzer learns nothing from comparing pixels
        target_compile_options(${name} PRIVATE -ffp-contract=off -fno-sanitize-coverage=trace-cmp)
        return()
    endif()
    target_compile_options(${name} PRIVATE -O3 -ffp-contract=off $<$<CXX_COMPILER_ID:Clang>:SHELL:-mllvm -inline-threshold=10000>)
endfunction()

# Folders that may refer to each other, as <korvane3/data/File.h>, and to those of the parts that they see. WITHOUT names a
# subfolder that belongs to another part.
function(korvane_part name)
    cmake_parse_arguments(PARSE_ARGV 1 arg "" "WITHOUT" "FOLDERS;SEES;LINKS")
    korvane_check_links(${name} ${arg_SEES} ${arg_LINKS})
    get_filename_component(library "${CMAKE_CURRENT_SOURCE_DIR}" NAME)
    set(sources)
    foreach(folder IN LISTS arg_FOLDERS)
        set(path "${CMAKE_CURRENT_SOURCE_DIR}/${folder}")
        file(MAKE_DIRECTORY "${path}")
        korvane_sources(found "${path}")
        if(arg_WITHOUT)
            list(FILTER found EXCLUDE REGEX "/${arg_WITHOUT}/")
        endif()
        list(APPEND sources ${found})
        get_filename_component(parent "${library}/${folder}" DIRECTORY)
        get_filename_component(last "${folder}" NAME)
        korvane_include_root(root "${name}/${parent}" "${last}" "${path}")
        string(REPLACE "/" "_" tests "${folder}_tests")
        korvane_tests(${tests} FOLDER "${path}/tests" LINKS ${library})
    endforeach()
    if(NOT sources)
        file(WRITE "${CMAKE_CURRENT_BINARY_DIR}/${name}.cpp" "")
        set(sources "${CMAKE_CURRENT_BINARY_DIR}/${name}.cpp")
    endif()
    add_library(${name} OBJECT ${sources})
    target_include_directories(${name} PUBLIC "${CMAKE_BINARY_DIR}/include/${name}")
    target_link_libraries(${name} PUBLIC ${arg_LINKS})
    foreach(part IN LISTS arg_SEES)
        target_include_directories(${name} PUBLIC $<TARGET_PROPERTY:${part},INTERFACE_INCLUDE_DIRECTORIES>)
    endforeach()
    target_precompile_headers(${name} REUSE_FROM toolkit_pch)
endfunction()

# The shared library that consists of these parts.
function(korvane_join library)
    list(TRANSFORM ARGN REPLACE "(.+)" "$<TARGET_OBJECTS:\\1>" OUTPUT_VARIABLE objects)
    add_library(${library} SHARED ${objects})
    foreach(part IN LISTS ARGN)
        target_include_directories(${library} PUBLIC $<TARGET_PROPERTY:${part},INTERFACE_INCLUDE_DIRECTORIES>)
        target_link_libraries(${library} PUBLIC $<TARGET_PROPERTY:${part},INTERFACE_LINK_LIBRARIES>)
    endforeach()
endfunction()

function(korvane_tests name)
    cmake_parse_arguments(PARSE_ARGV 1 arg "" "FOLDER" "LINKS")
    if(NOT arg_FOLDER)
        set(arg_FOLDER "${CMAKE_CURRENT_SOURCE_DIR}/tests")
    endif()
    file(GLOB_RECURSE sources CONFIGURE_DEPENDS "${arg_FOLDER}/*.cpp")
    if(NOT sources)
        return()
    endif()
    add_executable(${name} ${sources})
    target_link_libraries(${name} PRIVATE ${arg_LINKS} testkit)
    target_precompile_headers(${name} REUSE_FROM testkit_pch)
    foreach(shipped catalog media skin)    # what a first start takes, for all tests above the resources
        if(TARGET ${shipped})
            add_dependencies(${name} ${shipped})
        endif()
    endforeach()
    set(parts 1)
    if(name STREQUAL "products_tests")    # take longer than all others, so they run side by side
        set(parts 3)
    endif()
    foreach(part RANGE 1 ${parts})
        math(EXPR index "${part} - 1")
        set(test ${name}_${part})
        if(part EQUAL 1)
            set(test ${name})
        endif()
        add_test(NAME ${test} COMMAND "${CMAKE_SOURCE_DIR}/tests/kit/with-display" $<TARGET_FILE:${name}>)
        set_tests_properties(${test} PROPERTIES
            ENVIRONMENT "TEST_FILES=${arg_FOLDER}/files;GTEST_TOTAL_SHARDS=${parts};GTEST_SHARD_INDEX=${index}")
        if(NOT KORVANE_SANITIZE STREQUAL "THREADS")    # so slow that a sound device is left behind as one that hangs
            set_tests_properties(${test} PROPERTIES FAIL_REGULAR_EXPRESSION "Leaked objects detected")
        endif()
    endforeach()
endfunction()

# Programs lie in bundles, and find their resources and each other through them.
function(korvane_program name)
    cmake_parse_arguments(PARSE_ARGV 1 arg "" "BUNDLE" "LINKS")
    korvane_check_links(${name} ${arg_LINKS})
    add_executable(${name}_program "${CMAKE_CURRENT_SOURCE_DIR}/main.cpp")
    set_target_properties(${name}_program PROPERTIES
        OUTPUT_NAME ${name} RUNTIME_OUTPUT_DIRECTORY "${KORVANE_BUNDLES}/${arg_BUNDLE}/Contents/MacOS")
    target_link_libraries(${name}_program PRIVATE ${arg_LINKS})
    target_precompile_headers(${name}_program REUSE_FROM toolkit_pch)
    add_dependencies(installation ${name}_program)
endfunction()

function(korvane_tool name)
    cmake_parse_arguments(PARSE_ARGV 1 arg "" "" "LINKS")
    korvane_check_links(${name} ${arg_LINKS})
    set(folder "${CMAKE_CURRENT_SOURCE_DIR}/${name}")
    korvane_sources(sources "${folder}")
    add_executable(${name} ${sources} "${folder}/main.cpp")
    korvane_include_root(root ${name} ${name} "${folder}")
    target_include_directories(${name} PRIVATE "${root}")
    target_link_libraries(${name} PRIVATE ${arg_LINKS})
    target_precompile_headers(${name} REUSE_FROM toolkit_pch)
    korvane_tests(${name}_tests FOLDER "${folder}/tests" LINKS ${arg_LINKS})
    if(TARGET ${name}_tests)
        add_dependencies(${name}_tests ${name})
    endif()
endfunction()
