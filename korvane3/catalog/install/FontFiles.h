// Font files that come with volumes and packages: installed for all of the user's programs, or only in use until this one ends.
#pragma once

#include <platform/desktop/FontInstall.h>

// Any thread.
class FontHandler
{
public:
    // The face that the font belongs to, if it has one, knows its name.
    explicit FontHandler (const juce::File& font, const juce::File& face = {});

    const juce::String& GetTTFName() const             { return name; }    // for the user
    bool IsFontInstalled() const                       { return IsFontInstalled (font.getFileName()); }
    bool isAnotherInstalled() const;                   // with its file name
    bool isNameTaken() const;                          // by one of another family, which a package can't replace
    bool isInstalledByUser() const;                    // the same one: nobody has brought it whom the program knows

    // One of that name that is there already stays, unless it is to be replaced. False: it could not be installed.
    bool InstallFont (bool replaces = false) const;
    juce::String tellKeptOff() const;                  // after that: why only this program draws with it. Mostly empty
    bool installUnasked() const;                       // for the user's documents too, so none that would change those he has
    juce::String getRefusal() const;                   // what the user is told then
    bool isKeptOff() const;                            // it would, and the system has others in its place

    static bool IsFontInstalled (const juce::String& fileName);
    static bool AddFont (const juce::File&);           // until the program ends

private:
    bool wouldBeUsual() const;                         // for all texts that name no font
    bool isAnotherInUse() const;                       // by that name, for all programs
    bool isOfOther() const;                            // than the user was asked about: documents that name that one would change
    bool install (bool (*isNeedless) (const juce::File&)) const;

    const juce::File font;
    juce::String name;
    const bool isAskedAbout;                           // by that name
};

// Around an uninstall. The user's documents can use fonts that a template has brought, and he is told that these go, or that others of their
// names have their places now.
class LeavingFonts
{
public:
    juce::String tell() const;

private:
    static std::map<juce::File, juce::uint64> findInstalled();    // tells each from any other in its place

    const std::set<juce::File> before = desktop::Fonts::findLeaving();
    const std::map<juce::File, juce::uint64> installed = findInstalled();
};

juce::Array<juce::File> findFontsIn (const juce::File& folder);    // and below it

// The one font of a type volume; a file without a path when its folder has none. The tools that come with it are no fonts to write with.
juce::File findFontOf (const juce::File& previewsOnDisc);

// Message thread: shows the progress, and tells which could not be installed.
void installFonts (const std::vector<juce::File>&);
