#include <kit/files/RealFolders.h>
#include <filesystem>

namespace fs = std::filesystem;

static fs::path realPath (const juce::File& folder)
{
    const fs::path written (folder.getFullPathName().toStdString());
    std::error_code error;
    const auto real = fs::weakly_canonical (written, error);
    return error ? written : real;
}

static bool areSame (const fs::path& a, const fs::path& b)
{
    std::error_code notBothThere;
    return a == b || fs::equivalent (a, b, notBothThere);
}

bool Utilities::isSameFolder (const juce::File& a, const juce::File& b)    { return areSame (realPath (a), realPath (b)); }

bool Utilities::liesWithin (const juce::File& inner, const juce::File& outer)
{
    const auto wanted = realPath (outer);

    for (auto above = realPath (inner); above.has_relative_path();)
        if (areSame (above = above.parent_path(), wanted))
            return true;

    return false;
}
