// A number that is typed, dragged sideways, or stepped with the up and down keys while it is edited.
#pragma once

#include <widgetry/text/KvMyLabel.h>

class KvDraggableLabel : public KvMyLabel
{
public:
    KvDraggableLabel (const juce::String& name, double value);

    double getValue() const                              { return value; }     // as precise as it was given; only the text is rounded
    void setValue (double);                              // tells nobody, and keeps to no limit

    void setMinimum (double m)                           { minimum = m; }      // what the user does stays within both
    double getMinimum() const                            { return minimum; }
    void setMaximum (double m)                           { maximum = m; }
    double getMaximum() const                            { return maximum; }
    void setWrapsAround (bool b)                         { wrapsAround = b; }  // beyond one limit it goes on at the other
    void setDelta (double d)                             { delta = d; }        // one step; ten with Shift, a tenth with Ctrl
    void SetDragRatio (int pixels)                       { pixelsPerStep = juce::jmax (1, pixels); }

    void setNumOfDecimalPlaces (int);
    void setPrefix (const juce::String&);
    void setSufix (const juce::String&);
    virtual juce::String getTextFromValue (double) const;    // the number alone
    virtual double getValueFromText (const juce::String& text) const    { return text.getDoubleValue(); }

    void stepValue (int steps);                          // as the user does it
    void setInputRestriction (int maxTextLength, const juce::String& allowedCharacters = {});    // else as many digits as its limits have

    void sendChangeMessageOnMouseUpOnly (bool b)         { silentWhileDragged = b; }

    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override;
    void mouseEnter (const juce::MouseEvent&) override;

protected:
    juce::TextEditor* createEditorComponent() override;
    void editorShown (juce::TextEditor*) override;
    void editorAboutToBeHidden (juce::TextEditor*) override;
    void textEditorEscapeKeyPressed (juce::TextEditor&) override;
    void textWasChanged() override;
    void textWasEdited() override;

private:
    void showValue();
    void display (double);
    void stepInEditor (double);

    double value, minimum = -999999, maximum = 999999, delta = 1;
    int numDecimalPlaces = 1, pixelsPerStep = 1, lastDragSteps = 0;
    bool wrapsAround = false, silentWhileDragged = false, hasOwnRestriction = false, hasTakenText = false;
    juce::String prefix, suffix, numberInEditor;
};

// Milliseconds, shown and typed as "01:05:007". A number alone is typed in milliseconds.
class RUiTimeBasedDraggableLabel : public KvDraggableLabel
{
public:
    RUiTimeBasedDraggableLabel (const juce::String& name, double milliseconds);

    void SetTimeInMilliSeconds (double milliseconds)     { setValue (milliseconds); }
    juce::String getTextFromValue (double) const override;
    double getValueFromText (const juce::String&) const override;

protected:
    juce::TextEditor* createEditorComponent() override;
};
