// Fonts that the program installs for the user, for good or until it ends. Other programs see them too. Any thread.
#pragma once

#include <toolkit/toolkit.h>

namespace desktop
{
    struct Fonts
    {
        static juce::File folder();
        static juce::File sessionFolder();                    // lasts until the program ends
        static juce::File ownSessionFolder();                 // likewise. Other programs don't look there
        static juce::File unlistedFolder();                   // likewise, and by its name none of them is found
        static void refresh();                                // after a file was put into folder()
        static bool areListedLast();                          // by the system; sees to that. False: the user wants it otherwise
        static bool isInstalled (const juce::String& fileName);    // by the program, or the system has it
        static bool remove (const juce::String& fileName);    // the file goes when the program ends: texts may still use it
        static std::set<juce::File> findLeaving();            // which ones
        static juce::uint32 activate (const juce::File&);     // until the program ends; 0: no such font, or one that does harm

        // By which texts that mean no other font of its name find it while it is activated (see VeryFont)
        static juce::String contentsOfActive (const juce::File&);
        static bool findInstalled (const juce::Font&);        // the same for one that was installed by the program

        // Who shares the font's folder can put something else in its place at any moment. So a copy is looked at, and that is used. False:
        // it can't be made, or no font is as large.
        static bool copyToCheck (const juce::File& font, const juce::File& copy);
        static constexpr juce::int64 largest = 512 << 20;     // collections for East Asia have over 100 MB

        // Volumes and packages bring fonts of strangers. Why none of the user's programs should draw with this one; empty: it is sound.
        static juce::String findHarm (const juce::File&);

        // Whoever reads its contents by himself, and would wait for as long as that takes, asks before. Once for each font that is asked about.
        static bool isReadInTime (const juce::File&, const juce::MemoryBlock& contents);

        // The machine has this family already, and all programs would draw with the new font in its place. Both throw an Error while the
        // system has no list of its fonts, as a server keeps some back.
        static bool isOfSystemFamily (const juce::File&);
        static bool isSystemFamily (const juce::String& name);    // false as well while there is no list
        static bool isInstalledFamily (const juce::String& name);    // by the system or the program, and not only in use

        // That, or it knows which others to draw for it, as for "Arial" or "Verdana": documents and web pages that name such a family would
        // be drawn with the new font from now on.
        static bool isOfKnownFamily (const juce::File&);
        static bool isOfKnownFamilyBeside (const juce::File&, const juce::String& name);    // of another one than the name tells

        // That which programs draw with where a text names none, or only its kind
        static bool isOfUsualFamily (const juce::File&);

        // Its names, if any program reads them. What was asked about it before is only known then, too.
        static bool areNamesReadInTime (const juce::File&);

        // For the system, too, which tells all that is asked about them. One without a name gets that of its file, which can be any
        // family's.
        static bool areAllNamed (const juce::File&);

        static juce::String familyOf (const juce::File&);     // as menus show it; that of a sound font
        static bool isOfFamily (const juce::File&, const juce::String& family);
        static bool areOfOneFamily (const juce::File&, const juce::File&);

        // Another file in folder() with a face that programs couldn't tell from one of this font: they would draw with either. No file: none.
        // Those that lie beside the font when it comes belong together with it, and their styles tell them apart. Others can choose these
        // as they like.
        static juce::File findTwin (const juce::File& font)    { return findTwin (font, font.getParentDirectory()); }
        static juce::File findTwin (const juce::File& font, const juce::File& folderOfOrigin);

        static bool isNameInUse (const juce::File&);          // by an activated font

        // Of the others each is read once, as there may be hundreds, and one that takes long counts as of no family.
        static bool isAnyOfFamilyOf (const juce::File&, const std::vector<juce::File>& others);

        static int getNumberOfChanges();                      // since the start: what was drawn in a substitute may have its font now

        // First and last thing in the main program: removes what an earlier run left, or this one. No text may be drawn
        // between the last call and the end.
        static void endSession();

        // In seconds of a processor, of all its faces together. Mostly it takes milliseconds. Tests wait for less.
        static inline double longestOpening = 2;

    private:
        static bool hasSystemFile (const juce::String& fileName);
        static bool canBeOpened (const juce::MemoryBlock& contents);
    };
}
