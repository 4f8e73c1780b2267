// The pieces of a script for the compositing application: texts, names and numbers, in the form that its interpreter reads whatever
// they hold and whatever the machine's language. Everything that comes from a project goes through here.
// Only the operations `writeJsx` of the project and its parts use it.
#pragma once

#include <motionstage/animation/CGKeyFrame.h>

namespace ScriptText
{
    // A literal with its quotes. No text can end it early.
    juce::String quoted (const juce::String&);

    // A variable named after something: only the letters, digits and underscores of the name.
    juce::String variable (const juce::String& name);

    juce::String number (double);               // as short as nine digits allow: "0.5", "12"
    juce::String real (double);                 // with six decimals
    juce::String array (std::initializer_list<double> reals);       // "[1.000000, 2.500000]"
    const char* truth (bool);                   // "true ;"

    // Fills the array `color`, which every project's script has, with factors from 0 to 1.
    juce::String setColour (juce::Colour);

    // Sets a property of that name to the value, and its keyframes. Nothing is written for types that the application's
    // properties don't know.
    juce::String setValue (const juce::String& property, ATTRIBUTE_TYPE, const KeyValueObj&);
    juce::String setKeyFrames (const juce::String& property, ATTRIBUTE_TYPE, const KeyFrames&, double framesPerSecond);
}
