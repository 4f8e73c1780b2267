/*
 * Copies the extended attributes in the "user." namespace from one file or folder to another. The
 * version for files opens both without following links and passes the handles to the other one,
 * which reaches them through their paths in /proc. Failures are passed over, so a drive that takes
 * no attributes just gets none.
 */
#include <platform/FileTags.h>
#include <platform/InPlace.h>
#include <fcntl.h>
#include <linux/limits.h>
#include <sys/xattr.h>
#include <unistd.h>

void desktop::copyTags (int from, int to)
{
    const auto pathOf = [] (int handle) { return "/proc/self/fd/" + std::to_string (handle); };    // for those that can't be read from
    const auto source = pathOf (from), copy = pathOf (to);
    // Called with no room, listxattr tells how much it needs. An error gives an empty list, and
    // the loop has nothing to do.
    std::vector<char> names ((size_t) std::max<ssize_t> (0, listxattr (source.c_str(), nullptr, 0))), value;

    if (! names.empty())
        names.resize ((size_t) std::max<ssize_t> (0, listxattr (source.c_str(), names.data(), names.size())));

    // The list is one block of names, each with a zero behind it: in "user.a\0user.b\0" the search
    // stops at 6, and the next name begins at 7.
    for (auto name = names.begin(); name != names.end(); name = std::find (name, names.end(), '\0') + 1)
    {
        const std::string_view tag (&*name);

        if (! tag.starts_with ("user."))    // the system's, as who may read it
            continue;

        value.resize (XATTR_SIZE_MAX);

        // Empty values are copied too, and the flag 0 lets a value replace one of the same name.
        if (const auto size = getxattr (source.c_str(), tag.data(), value.data(), value.size()); size >= 0)
            setxattr (copy.c_str(), tag.data(), value.data(), (size_t) size, 0);
    }
}

void desktop::copyTags (const juce::File& from, const juce::File& to)
{
    const int source = inPlace::open (from, O_PATH | O_NOFOLLOW | O_CLOEXEC), copy = inPlace::open (to, O_PATH | O_NOFOLLOW | O_CLOEXEC);

    if (source >= 0 && copy >= 0)
        copyTags (source, copy);

    for (const int handle : { source, copy })
        if (handle >= 0)
            close (handle);
}
