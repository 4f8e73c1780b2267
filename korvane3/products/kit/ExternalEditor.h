// Opens an item's file in a program that the user edits it with.
#pragma once

#include <korvane3/preferences/GeneralPreferences.h>

// A file of an item, and how to get at it.
struct ItemFile
{
    std::function<juce::File()> find;    // one that doesn't exist: it isn't there
    juce::String disc;                   // is asked for then, until the user gives up; empty: he is told `missing`
    juce::String missing = "content for this item is not installed.";
    juce::String label;                  // in a menu of several
    bool isInstalled = true;
    bool isUnpacked = false;             // that takes a while, so `find` runs on a thread

    static ItemFile at (const juce::File& file, const juce::String& missing)
    {
        return { .find = [file] { return file; }, .missing = missing };
    }

    juce::File locate() const;           // no file: the user knows why
};

// The user's lists of editors, by what they open.
enum TypeOfExtrnlEditorReq : int { kVectorEditors, kAnimationEditors, kGraphicsEditors };
GeneralPreferences::Editors& getEditors (TypeOfExtrnlEditorReq);

juce::File chooseApplication (const juce::String& title);    // no file: cancelled

// The one editor that the preferences name for each. The first time the user is asked for it.
enum class PreferredEditor { layered, vectors, cutouts };

juce::File findEditor (PreferredEditor);    // no file: he named none
void openInExternalEditor (const ItemFile&, PreferredEditor);
void openInExternalEditor (const ItemFile&, const juce::File& editor);
