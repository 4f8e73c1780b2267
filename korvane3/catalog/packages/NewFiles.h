// What an install has made so far. Unless it is kept, it disappears again: first the files, then the folders that hold nothing else.
#pragma once

#include <toolkit/toolkit.h>

class NewFiles
{
public:
    NewFiles() = default;
    ~NewFiles()
    {
        for (auto file = made.rbegin(); file != made.rend(); ++file)
            file->deleteFile();
    }
    JUCE_DECLARE_NON_COPYABLE (NewFiles)

    // Before the file is written. Answers what doesn't exist yet: the file, behind the folders that it lies in.
    std::vector<juce::File> add (const juce::File& target)
    {
        std::vector<juce::File> missing;

        for (auto file = target; ! file.exists() && file != file.getParentDirectory(); file = file.getParentDirectory())
            missing.insert (missing.begin(), file);

        made.insert (made.end(), missing.begin(), missing.end());
        return missing;
    }

    const std::vector<juce::File>& getAll() const    { return made; }
    void keep()                                      { made.clear(); }

private:
    std::vector<juce::File> made;
};
