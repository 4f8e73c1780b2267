// Mounted discs and drives, and the tracks of audio CDs. Any thread.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    // The name under which the drive or disc that holds the file is shown; "/" for the root file system.
    juce::String volumeName (const juce::File&);

    juce::File mountPoint (const juce::File&);      // of the drive that holds the file, which isn't asked itself
    juce::File findMountIn (const juce::File& folder);    // of another drive or folder, at any depth. No file: none
    juce::File deviceOf (const juce::File&);        // of that drive; none for a server's

    bool isMountPoint (const juce::File& folder);   // another drive begins there, or another folder of the user's

    bool isReadOnly (const juce::File&);            // its drive is, for now: after an error, or by its switch. False: it isn't there

    // Where it really lies: folders are often links to another drive. It need not exist.
    juce::File behindLinks (const juce::File&);

    // Its drive has a fixed place, like /mnt/data, or something was made on it before, and it isn't connected or mounted now. What is
    // written there would be hidden once it is back, so nothing can be: see toolkit/NewFiles.h. Ask to tell the user why.
    bool isUnmounted (const juce::File&, const juce::File& listOfDrives = juce::File ("/etc/fstab"));
    juce::File findUnmounted (const juce::File&, const juce::File& listOfDrives = juce::File ("/etc/fstab"));    // the drive's folder

    bool isExpectedBySystem (const juce::File& drive);    // at this place, by /etc/fstab, whether it is there or not

    // The user has chosen the folder for what will be made. Its drive counts as one on which something was made.
    void expectFilesIn (const juce::File& folder);

    void ejectDisc (const juce::File& root);    // nothing happens to what is no disc
    bool isDisc (const juce::File& root);       // in a drive for discs, or the image of one. Sticks can have the form of DVDs, too

    // As the system has read it from the disc or drive that is mounted there. Empty: there is none, or nobody knows.
    juce::String labelOf (const juce::File& root);

    // By a user or a small shop, as far as the system knows: what is sold is pressed. Not of images.
    bool isBurned (const juce::File& root);
    juce::File& notesOfDevices();    // the system's. Only tests have others

    // Samples of the whole disc, in which the tracks follow each other.
    class AudioCd : public juce::AudioFormatReader
    {
    public:
        // Drives that hold an audio CD, and images of one (.cue) that lie beside the mounted discs.
        static juce::StringArray drives();
        static std::unique_ptr<AudioCd> open (const juce::String& driveOrCueFile);    // null: no audio CD
        ~AudioCd() override;

        int getNumTracks() const;
        juce::int64 getPositionOfTrackStart (int track) const;    // 0 is the first; the number of tracks gives the end
        juce::uint32 discId() const;

        bool readSamples (int* const* dest, int numChannels, int destOffset, juce::int64 start, int count) override;
        bool hasFailed() const;    // to read what was wanted last: it has a scratch, or was taken out

    private:
        struct Disc;
        explicit AudioCd (std::unique_ptr<Disc>);

        std::unique_ptr<Disc> disc;
    };

    // The number under which a disc's tracks are known: from the start of each and the end of the last, in blocks of 1/75 s.
    juce::uint32 cddb_discid (const std::vector<int>& trackStarts, int end);
}
