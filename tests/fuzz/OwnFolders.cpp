/*
 * Uses Landlock, a feature of the Linux kernel, to take writing, making and deleting files from
 * this process except below the given folders. The rules are gathered first and put in force by
 * the last call, so a failure before it leaves the process as free as it was.
 */
#include <fuzz/OwnFolders.h>
#include <fcntl.h>
#include <linux/landlock.h>
#include <sys/prctl.h>
#include <sys/syscall.h>
#include <unistd.h>

bool writeOnlyBelow (const std::vector<juce::File>& folders)
{
    // Only the kinds of access listed here are restricted. Reading and running files isn't among
    // them and stays possible everywhere.
    constexpr __u64 writing = LANDLOCK_ACCESS_FS_WRITE_FILE | LANDLOCK_ACCESS_FS_REMOVE_DIR | LANDLOCK_ACCESS_FS_REMOVE_FILE
                            | LANDLOCK_ACCESS_FS_MAKE_CHAR | LANDLOCK_ACCESS_FS_MAKE_DIR | LANDLOCK_ACCESS_FS_MAKE_REG
                            | LANDLOCK_ACCESS_FS_MAKE_SOCK | LANDLOCK_ACCESS_FS_MAKE_FIFO | LANDLOCK_ACCESS_FS_MAKE_BLOCK
                            | LANDLOCK_ACCESS_FS_MAKE_SYM | LANDLOCK_ACCESS_FS_REFER;
    const landlock_ruleset_attr rules { .handled_access_fs = writing };
    const auto lock = (int) syscall (SYS_landlock_create_ruleset, &rules, sizeof (rules), 0);

    const auto allow = [&] (const char* folder, __u64 access)
    {
        // The folder has to exist already: otherwise open gives -1, the rule is refused and the
        // whole function returns false.
        const landlock_path_beneath_attr allowed { .allowed_access = access, .parent_fd = open (folder, O_PATH | O_CLOEXEC) };
        const bool isAllowed = syscall (SYS_landlock_add_rule, lock, LANDLOCK_RULE_PATH_BENEATH, &allowed, 0) == 0;
        close (allowed.parent_fd);
        return isAllowed;
    };

    const bool isKnown = lock >= 0 && allow ("/dev", LANDLOCK_ACCESS_FS_WRITE_FILE)
                          && std::all_of (folders.begin(), folders.end(),
                                          [&] (auto& folder) { return allow (folder.getFullPathName().toRawUTF8(), writing); });

    // The kernel wants the first call before an ordinary process may restrict itself. Neither can
    // be undone.
    const bool isLocked = isKnown && prctl (PR_SET_NO_NEW_PRIVS, 1, 0, 0, 0) == 0 && syscall (SYS_landlock_restrict_self, lock, 0) == 0;
    close (lock);
    return isLocked;
}
