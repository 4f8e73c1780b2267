# cmake --install build --prefix FOLDER: the programs with all they need, a command to start them, and the documents that
# they open. The installation is the one folder "Program", as in the build folder, and can be copied anywhere.
set(own lib/korvane3)
set(CMAKE_INSTALL_MESSAGE NEVER)    # thousands of files, among which a warning would be lost

# "sudo" keeps a strict mask of the user's. What it installs is for everybody all the same, like the lists of types that all programs read.
set(for_all "test $(id -u) = 0 && umask 022")
set(folders bin ${own} share/applications share/mime/packages share/icons/hicolor/scalable/apps)
install(CODE "
    set(folders ${folders})
    list(TRANSFORM folders PREPEND \"\$ENV{DESTDIR}\${CMAKE_INSTALL_PREFIX}/\")
    execute_process(COMMAND sh -c [[${for_all} && chmod -R a+rX \"$0\"; mkdir -p \"$@\"]] \"${KORVANE_BUNDLES}\" \${folders})")
install(CODE "set(own \"${own}\")\nset(bundles \"${KORVANE_BUNDLES}\")")
install(SCRIPT cmake/UsersFiles.cmake)
install(DIRECTORY "${KORVANE_BUNDLES}" DESTINATION ${own} USE_SOURCE_PERMISSIONS)
install(DIRECTORY resources/desktop/ DESTINATION share/applications FILES_MATCHING PATTERN "*.desktop")
install(FILES resources/desktop/korvane3.xml DESTINATION share/mime/packages)
install(FILES resources/desktop/korvane3.svg DESTINATION share/icons/hicolor/scalable/apps)

# Only an installation that has a record of its patches is updated from the web; a build folder follows its sources.
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS resources/texts/version.txt)
file(STRINGS resources/texts/version.txt version)
file(WRITE "${CMAKE_BINARY_DIR}/versionCheck.xml" "<items><item version=\"0\" baseVersion=\"${version}\"/></items>\n")
install(FILES "${CMAKE_BINARY_DIR}/versionCheck.xml" DESTINATION ${own}/Program)

# The toolkit loads the web view by names that only development packages have.
pkg_get_variable(gtk_folder gtk+-3.0 libdir)
install(CODE "
    set(root \"\$ENV{DESTDIR}\${CMAKE_INSTALL_PREFIX}\")
    forget_former_files()
    link_command(korvane3 \"Korvane 3.0.app/Contents/MacOS/Korvane3\")
    link_command(korvane3-rollback rewindkeeper.app/Contents/MacOS/rewindkeeper)
    link_command(korvane3-diagnostic storevigil.app/Contents/MacOS/storevigil)
    file(CREATE_LINK \"${gtk_folder}/libgtk-3.so.0\" \"\${root}/${own}/Program/Frameworks/libgtk-3.so\" SYMBOLIC)
    file(CREATE_LINK \"${gtk_folder}/libwebkit2gtk-4.0.so.37\" \"\${root}/${own}/Program/Frameworks/libwebkit2gtk-4.0.so\" SYMBOLIC)
    execute_process(COMMAND sh -c [[${for_all}; update-mime-database \"$0/mime\"; update-desktop-database \"$0/applications\"]]
                    \"\${root}/share\")")
