#include <platform/desktop/Answers.h>
#include <platform/desktop/GLib.h>
#include <platform/desktop/SameName.h>
#include <climits>
#include <cstring>

using juce::File;

static desktop::Owned<char> composed (const File& file)
{
    return desktop::Owned<char> (g_utf8_normalize (file.getFileName().toRawUTF8(), -1, G_NORMALIZE_DEFAULT_COMPOSE));
}

static File findSame (const File& wanted)
{
    if (wanted.exists())
        return wanted;

    const auto folder = findSame (wanted.getParentDirectory());

    if (folder == File())
        return {};

    if (const auto place = folder.getChildFile (wanted.getFileName()); place.exists())
        return place;

    const auto name = composed (wanted);

    if (name != nullptr && ! juce::CharPointer_ASCII::isValidString (name.get(), INT_MAX))
        for (const auto& entry : folder.findChildFiles (File::findFilesAndDirectories, false, "*", File::FollowSymlinks::no))
            if (const auto other = composed (entry); other != nullptr && std::strcmp (name.get(), other.get()) == 0)
                return entry;

    return {};
}

File desktop::findSameName (const File& file)    { return answers (file) ? findSame (file) : File(); }
