# Faults inside JUCE that can't be reached from outside, each with its own patch. The few files that hold them are compiled from corrected
# copies in the build folder; the headers, and so the classes, stay as Debian has them. A patch that no longer fits stops the build here.
set(corrected "${CMAKE_CURRENT_BINARY_DIR}/corrected")

file(GLOB patches CONFIGURE_DEPENDS patches/*.patch)
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${patches})
file(REMOVE_RECURSE "${corrected}.new")

foreach(patch ${patches})
    file(STRINGS "${patch}" names REGEX "^\\+\\+\\+ b/")
    list(TRANSFORM names REPLACE "^\\+\\+\\+ b/" "")
    foreach(name ${names})
        if(NOT EXISTS "${corrected}.new/${name}")
            file(READ "${JUCE_MODULES_DIR}/${name}" text)
            string(REPLACE "\r\n" "\n" text "${text}")
            file(WRITE "${corrected}.new/${name}" "${text}")
            list(APPEND corrected_files ${name})
        endif()
    endforeach()
    execute_process(COMMAND patch --strip=1 --fuzz=0 --batch --forward --no-backup-if-mismatch --input=${patch}
                    WORKING_DIRECTORY "${corrected}.new" RESULT_VARIABLE failed OUTPUT_VARIABLE answer ERROR_VARIABLE answer)
    if(failed)
        message(FATAL_ERROR "${patch} doesn't fit JUCE ${JUCE_VERSION}:\n${answer}")
    endif()
endforeach()

foreach(name ${corrected_files})    # only what changed is compiled anew
    cmake_path(GET name PARENT_PATH folder)
    file(MAKE_DIRECTORY "${corrected}/${folder}")
    file(COPY_FILE "${corrected}.new/${name}" "${corrected}/${name}" ONLY_IF_DIFFERENT)
endforeach()

# A module's one source includes the others by relative names. Its copy finds the corrected ones beside it, and the rest where they are.
function(compile_corrected module)
    cmake_parse_arguments(PARSE_ARGV 1 arg "" "" "INCLUDES;DEFINITIONS")
    list(TRANSFORM arg_INCLUDES REPLACE "(.+)" "#include <toolkit/\\1>\n")
    list(JOIN arg_INCLUDES "" includes)

    # Named in the module's source, so that it is compiled anew when another file gets a copy: no list of what it read before tells that.
    list(FILTER corrected_files INCLUDE REGEX "^${module}/")
    list(JOIN corrected_files ", " files)
    string(APPEND includes "// Corrected: ${files}\n")
    file(READ "${JUCE_MODULES_DIR}/${module}/${module}.cpp" text)
    string(REPLACE "\r\n" "\n" text "${text}")
    string(REPLACE "#include \"${module}.h\"" "#include \"${module}.h\"\n${includes}" text "${text}")
    file(WRITE "${corrected}.new/${module}/${module}.cpp" "${text}")
    file(COPY_FILE "${corrected}.new/${module}/${module}.cpp" "${corrected}/${module}/${module}.cpp" ONLY_IF_DIFFERENT)
    set_source_files_properties("${JUCE_MODULES_DIR}/${module}/${module}.cpp" PROPERTIES HEADER_FILE_ONLY ON)
    set_source_files_properties("${corrected}/${module}/${module}.cpp" PROPERTIES
        COMPILE_OPTIONS "-iquote${JUCE_MODULES_DIR}/${module}" COMPILE_DEFINITIONS "${arg_DEFINITIONS}")
    target_sources(toolkit PRIVATE "${corrected}/${module}/${module}.cpp")
endfunction()
