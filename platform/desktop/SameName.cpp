#include <platform/desktop/Answers.h>
#include <platform/desktop/GLib.h>
#include <platform/desktop/SameName.h>
#include <climits>

using juce::File;

juce::String desktop::compose (const juce::String& name)
{
    const Owned<char> composed (g_utf8_normalize (name.toRawUTF8(), -1, G_NORMALIZE_DEFAULT_COMPOSE));
    return composed != nullptr ? juce::String::fromUTF8 (composed.get()) : name;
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

    const auto name = desktop::compose (wanted.getFileName());

    if (! juce::CharPointer_ASCII::isValidString (name.toRawUTF8(), INT_MAX))
        for (const auto& entry : folder.findChildFiles (File::findFilesAndDirectories, false, "*", File::FollowSymlinks::no))
            if (desktop::compose (entry.getFileName()) == name)
                return entry;

    return {};
}

File desktop::findSameName (const File& file)    { return answers (file) ? findSame (file) : File(); }
