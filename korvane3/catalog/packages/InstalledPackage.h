// The package that the user has installed under a name. Anybody can copy its size, its time and the ids of its items, so an install notes a
// digest of all that it holds: beside the catalog, which can be lost and is made anew. Any thread.
#pragma once

#include <toolkit/toolkit.h>

class InstalledPackage
{
public:
    // As rows of the catalog name it. The object knows the package also once it has left the catalog.
    explicit InstalledPackage (const juce::String& name);
    explicit InstalledPackage (const juce::File& keptByTheProgram);    // as it keeps those of plug-ins

    const juce::String name;
    const juce::File place;    // no file: it isn't installed

    // Similar: it has the same items, and no more is known of one that an earlier version of the program has installed.
    enum Likeness { same, similar, other };

    // Reads all of a file that is as large. Who has enough gets any answer.
    Likeness compare (const juce::File& package, const std::function<bool()>& goesOn = {}) const;
    Likeness compareModally (const juce::File& package) const;    // message thread: under a progress window, if it may take long

    // It lies in its place, and has the size and time that it had when it was installed.
    bool isUntouched (const juce::File& package) const;

    // No other package has come into its place. What lies there is read once when its time has changed.
    bool isInPlace() const;
    juce::String tellReplaced() const;    // for the user, when one has; else nothing

    bool isKnown() const    { return digest.isNotEmpty(); }    // it was noted, and hasn't been uninstalled since
    bool isUninstalled() const    { return formerDigest.isNotEmpty(); }

    // The user had another one under this name, and has uninstalled it. What he saved with it would use this package.
    bool isFollowedBy (const juce::File& package, const std::function<bool()>& goesOn = {}) const;
    bool isFollowedModallyBy (const juce::File& package) const;    // message thread

    // Whether the digest of a package tells that it is this one; nothing: that of this one isn't known.
    std::optional<bool> hasDigest (const juce::String&) const;

    static bool note (const juce::String& name, const juce::File& package, const juce::String& digest);
    static void forget (const juce::String& name);
    static juce::StringArray getNames();    // of all, in the order in which they came first
    static std::map<juce::String, juce::String> getDigests();    // by name, also of those that were uninstalled

private:
    bool isAsLarge (const juce::File& package) const;

    juce::int64 size = 0, time = 0, formerSize = 0;
    juce::String digest, formerDigest;    // former: it was uninstalled
};
