# Runs before an installation is renewed: what the user has there of his own isn't written over.
# `bundles` and `own` come from Install.cmake.
set(root "$ENV{DESTDIR}${CMAKE_INSTALL_PREFIX}")

# What the last install has put there, and updates since: files with these digests are as they were.
set(list "${root}/${own}/Installed.txt")
set(resources "Korvane 3.0.app/Contents/Resources")
foreach(earlier IN ITEMS "${list}" "${root}/${own}/Program/${resources}/Overlays.txt" "${root}/${own}/Program/${resources}/Alert_sfx.txt"
                         "${root}/${own}/Program/${resources}/Delivered.txt")
    if(EXISTS "${earlier}")
        file(STRINGS "${earlier}" lines)
        foreach(line IN LISTS lines)
            string(SUBSTRING "${line}" 0 64 digest)
            set(known_${digest} TRUE)
        endforeach()
    endif()
endforeach()

file(WRITE "${list}.new" "")

# Any other that differs from the new one gets another name.
function(keep_changed name ending folder new_folder)
    file(SHA256 "${new_folder}/${name}${ending}" new_digest)
    file(APPEND "${list}.new" "${new_digest}\n")
    set(installed "${folder}/${name}${ending}")
    if(NOT EXISTS "${installed}" OR IS_DIRECTORY "${installed}")
        return()
    endif()
    file(SHA256 "${installed}" digest)
    if(digest STREQUAL new_digest OR known_${digest})
        return()
    endif()
    set(number 2)
    while(EXISTS "${folder}/${name}(${number})${ending}" OR IS_SYMLINK "${folder}/${name}(${number})${ending}")
        math(EXPR number "${number} + 1")
    endwhile()
    file(RENAME "${installed}" "${folder}/${name}(${number})${ending}")
    message("${installed} differs from the new one. It is called ${name}(${number})${ending} now.")
endfunction()

# The program leads the user to its pictures to lay over others, and to its sounds. He finds a changed one there, so it keeps its ending.
# Earlier installs listed no others.
file(GLOB_RECURSE files RELATIVE "${bundles}" "${bundles}/*")
list(REMOVE_ITEM files "${resources}/Delivered.txt")    # updates change it
if(NOT EXISTS "${root}/${own}/Program/${resources}/Delivered.txt")
    list(FILTER files INCLUDE REGEX "^${resources}/(Overlays|Alert_sfx)/")
endif()
foreach(file IN LISTS files)
    cmake_path(GET file EXTENSION LAST_ONLY ending)
    cmake_path(REMOVE_EXTENSION file LAST_ONLY OUTPUT_VARIABLE name)
    keep_changed("${name}" "${ending}" "${root}/${own}/Program" "${bundles}")
endforeach()

# Menu editors write into the entries. With another ending they don't stand in the menu twice.
set(entries "${CMAKE_CURRENT_LIST_DIR}/../resources/desktop")
file(GLOB names RELATIVE "${entries}" "${entries}/*.desktop")
foreach(name IN LISTS names)
    keep_changed("${name}" "" "${root}/share/applications" "${entries}")
endforeach()

# The former ones are forgotten last: an install can be broken off.
file(READ "${list}.new" text)
file(APPEND "${list}" "${text}")
function(forget_former_files)
    file(RENAME "${list}.new" "${list}")
endfunction()

# A command of the user's, such as a script that starts the program in his way, stays.
function(link_command name program)
    set(link "${root}/bin/${name}")
    set(target)
    if(IS_SYMLINK "${link}")
        file(READ_SYMLINK "${link}" target)
    endif()
    if((EXISTS "${link}" OR IS_SYMLINK "${link}") AND NOT target MATCHES "${own}/Program/")
        message("${link} isn't from an installation, so it stays as it is.")
    else()
        file(CREATE_LINK "../${own}/Program/${program}" "${link}" SYMBOLIC)
    endif()
endfunction()
