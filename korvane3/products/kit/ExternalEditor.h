// Opens an item's file in a program that the user edits it with.
#pragma once

#include <korvane3/preferences/GeneralPreferences.h>
#include <korvane3/products/kit/ItemFile.h>

// The user's lists of editors, by what they open.
enum TypeOfExtrnlEditorReq : int { kVectorEditors, kAnimationEditors, kGraphicsEditors };
GeneralPreferences::Editors& getEditors (TypeOfExtrnlEditorReq);

juce::File chooseApplication (const juce::String& title);    // no file: cancelled

// Asks him once about a program that came with settings from another home. False: it isn't to be started, and he knows it.
bool mayStart (const juce::File& program);

// The one editor that the preferences name for each. The first time the user is asked for it.
enum class PreferredEditor { layered, vectors, cutouts };

juce::File findEditor (PreferredEditor);    // no file: he named none, or doesn't want it
void openInExternalEditor (const ItemFile&, PreferredEditor);
void openInExternalEditor (const ItemFile&, const juce::File& editor);
