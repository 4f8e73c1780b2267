// What lay in the places of a volume's new files. What had to make way comes back when the install is given up, or when the program was killed
// in the middle. Only once the volume is installed it is known who has which of the files.
#pragma once

#include <korvane3/catalog/install/MadeForVolume.h>
#include <platform/desktop/BegunJob.h>

class FilesOfOthers
{
public:
    explicit FilesOfOthers (const MadeForVolume& forVolume)
        : disc (forVolume.getDisc()), volume (forVolume.getThing()), shared (getNameOfShared (forVolume)) {}

    // For notes: what the volume has put among files that volumes share.
    static juce::String getNameOfShared (const MadeForVolume& volume)    { return "shared files of " + volume.getThing(); }

    // For each file that is written. What is there goes to the trash, unless it is the same. `former`: the notes of those who had left it
    // when the user uninstalled them; none: an earlier install of the volume has brought it.
    bool makeWay (const juce::File& written, const juce::File& target, bool isShared, const std::vector<juce::String>& former = {});
    bool moveAway (const juce::File&, bool isShared, const std::vector<juce::String>& former = {});

    bool moveToTrash (const juce::File&);    // where a new name won't do

    // The same file has come with others. It stays when they go.
    void need (const juce::File& file, bool isShared)    { (isShared ? neededShared : needed).insert (file); }

    bool isAnyAway() const    { return ! replaced.empty(); }
    juce::String tellAway() const;    // for the user, with their names

    // False: the place of one is taken by now, and it stays where it is.
    bool bringBack (MadeForVolume&, MadeForAllVolumes&);
    bool bringBack (MadeForVolume&);

    void keep();                        // the volume is installed
    void keepUntilGivenUp();            // a part of it: the user may take the rest another day, or none of it
    static bool giveUp (MadeForVolume&, const juce::File& folder);    // he does, and the new files have gone from there. False as above
    static void forgetGivenUp (const juce::String& previewDiscId);    // it is installed anew

    static void settle();    // while the program starts

    // For notes: what a copy of a volume's folder has made there, as long as it isn't whole.
    static juce::String getNameOfCopy (const juce::File& folder)    { return "copy in " + folder.getFullPathName(); }

private:
    struct Replaced
    {
        juce::File place, now;
        bool isShared = false, wasOfOthers = false;
        juce::String successor {};    // of a given up install: what has its place. Others may have put something there since
        juce::String mark {};         // see desktop::MovedAway
        juce::File placeThen {};      // the user has moved the volume since
        juce::String linkedFolder {};    // see desktop::BringingBack
        juce::String drive {};           // its number, if it has one

        bool isDriveAway() const;        // and mostly a backup there, which has the same files
        juce::String describe() const;    // for notes
        static Replaced read (const juce::File& place, const juce::File& now, const juce::String& description);
    };

    void noteNeeded();

    const juce::String disc, volume, shared;
    std::vector<Replaced> replaced;
    std::optional<desktop::BegunJob> begun;                    // from the first one on
    std::map<juce::String, std::set<juce::File>> takenOver;    // by the notes of those who had left them
    std::set<juce::File> needed, neededShared;
};
