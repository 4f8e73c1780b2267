#include <kit/files/RealFolders.h>
#include <toolkit/OutOfReach.h>
#include <filesystem>

namespace fs = std::filesystem;

static fs::path realPath (const juce::File& folder)
{
    const fs::path written (folder.getFullPathName().toStdString());
    std::error_code error;
    const auto real = isOutOfReach (written.c_str()) ? fs::path() : fs::weakly_canonical (written, error);
    return error || real.empty() ? written : real;
}

static bool areSame (const fs::path& a, const fs::path& b)
{
    std::error_code notBothThere;
    return a == b || (! isOutOfReach (a.c_str()) && ! isOutOfReach (b.c_str()) && fs::equivalent (a, b, notBothThere));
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
