// Who has a file. Packages, plug-ins and volumes share looks, textures and clips: whoever's install writes one, or finds the same one in its
// place, holds it. Nobody replaces or removes what another one holds who is still there. What was left there by those whom the user has
// uninstalled makes way for others, into the trash, but isn't removed with them: he has kept it.
#pragma once

#include <platform/MadeFiles.h>

class Holders
{
public:
    // Who asks, as the notes call him: he isn't among them.
    explicit Holders (std::vector<juce::String> asking);

    // By somebody who is installed, waits behind another edition, or is just being installed.
    bool isHeld (const juce::File&) const;
    juce::String nameHolder (const juce::File&) const;    // for the user: a package or a volume. Nothing: nobody has it

    // Who has brought it, there still or not, as the user knows them. None: nobody whom the program knows.
    std::set<juce::String> nameBringers (const juce::File&) const;

    // Whether others had brought something to its place before, which has gone since. Volumes share theirs: among these nobody is another one.
    bool isInPlaceOfOthers (const juce::File&) const;

    // The notes of those who have left it there, when nobody else has it. None: it is nobody's whom the program knows.
    std::vector<juce::String> findFormer (const juce::File&) const;

    bool cameTogether (const juce::File&, const juce::File&) const;    // with one package or volume

    // Before these are removed: what others hold is theirs from here on. They stay, and are returned.
    std::set<juce::File> handOver (const std::vector<juce::File>&) const;

    // Before an install that failed removes these: others may have found them there since, and need them now. As above.
    std::set<juce::File> handOverFound (const std::vector<juce::File>&) const;

    // He has kept these: whoever brought them only needs them from here on.
    void leaveToUser (const std::set<juce::File>&) const;

    static bool areOfSomething (const juce::String& notes);    // others only tell what the user has kept, or was there before
    static bool areOfBringer (const juce::String& notes);      // nor do they tell what it has found in its place, which may be the user's

    // For notes: what this thing has found in its place, as somebody else had brought it.
    static juce::String listOfNeeded (const juce::String& thing);

    // The same while the thing arrives, and nothing is noted yet. `notes`: where it stands once it is left to that.
    static void noteFound (const juce::String& thing, const juce::String& notes, const juce::File&);

    // He counts as there while this lives, though the catalog doesn't know him yet.
    class Arrival
    {
    public:
        explicit Arrival (const juce::String& thing);
        ~Arrival();
        JUCE_DECLARE_NON_COPYABLE (Arrival)

    private:
        const juce::String thing;
    };

private:
    void forgetIfChanged() const;
    std::vector<juce::String> findNotes (const juce::File&) const;
    std::vector<juce::String> findThere (const juce::File&) const;    // of those who are
    std::vector<juce::String> findArriving (const juce::File&) const;
    desktop::MadeFiles& read (const juce::String& notes) const;
    bool isThere (const juce::String& notes) const;

    const std::vector<juce::String> asking;

    mutable int installsSeen = 0;
    mutable std::optional<desktop::NotesOfAll> all;
    mutable std::map<juce::String, std::unique_ptr<desktop::MadeFiles>> known;
    mutable std::map<juce::String, bool> areThere;
};
