// A picture of widgets in all their states, to be looked at. Any test source adds a section:
//
//   static const test::WidgetSheet::Section buttons ("Buttons", [] (test::WidgetSheet& sheet)
//   {
//       sheet.states ("Caption", [] { return std::make_unique<KvImageButton> ("Render"); }, 90, 21);
//       sheet.picture ("Message", dialog);
//   });
//
// One test calls drawAll(); each section then lies in build/test-pictures as widgets-<title>.png, all together as widgets.png.
#pragma once

#include <testkit/TestKit.h>

namespace test
{
    class WidgetSheet
    {
    public:
        struct Section
        {
            Section (const char* title, std::function<void (WidgetSheet&)> fill);
        };

        // Shows a new widget in each state: normal, under the mouse, pressed, with the keyboard focus and disabled.
        template <typename Maker>
        void states (const juce::String& name, Maker make, int width, int height)
        {
            addStates (name, [make] () -> std::unique_ptr<juce::Component> { return make(); }, width, height);
        }

        // As it is at this moment. A window may be shown.
        void picture (const juce::String& name, juce::Component&);

        static void drawAll (juce::Colour background, juce::Colour text);

    private:
        struct Row { juce::String name; std::vector<juce::Image> pictures; };

        void addStates (const juce::String&, const std::function<std::unique_ptr<juce::Component>()>&, int width, int height);
        juce::Image draw (const juce::String& title) const;

        juce::Colour background, text;
        std::vector<Row> rows;
    };
}
