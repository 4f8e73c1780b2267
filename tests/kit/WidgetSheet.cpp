/*
 * Collects sections of widgets while the program starts, and draws them as pictures when a test
 * calls drawAll(). That gives each section a sheet of its own to fill, draws the sheet's rows
 * below one another, saves it, and joins the sheets in one large picture. addStates() shows real
 * windows and moves the real pointer, so it needs a display and the message thread.
 */
#include <testkit/WidgetSheet.h>

namespace test
{
    static constexpr int margin = 16, nameWidth = 130, leastWidth = 36;
    // addStates() makes one picture for each name in this order, and draw() writes the names above
    // rows that have exactly this many pictures.
    static const char* const stateNames[] = { "normal", "over", "pressed", "focused", "disabled" };

    static auto& sections()
    {
        // Sections register from static objects of other sources, whose order of construction is
        // not fixed. Inside a function the list is made at its first use, whichever comes first.
        static std::vector<std::pair<juce::String, std::function<void (WidgetSheet&)>>> all;
        return all;
    }

    WidgetSheet::Section::Section (const char* title, std::function<void (WidgetSheet&)> fill)
    {
        sections().emplace_back (title, std::move (fill));
    }

    void WidgetSheet::picture (const juce::String& name, juce::Component& component)
    {
        rows.push_back ({ name, { component.createComponentSnapshot (component.getLocalBounds()) } });
    }

    // The pointer is really moved, as components ask the display where it is.
    void WidgetSheet::addStates (const juce::String& name, const std::function<std::unique_ptr<juce::Component>()>& make,
                                 int width, int height)
    {
        // Widgets may leave parts of themselves unpainted, so an opaque window in the sheet's
        // colour lies behind them.
        struct Window : juce::Component
        {
            explicit Window (juce::Colour c) : colour (c)       { setOpaque (true); }
            void paint (juce::Graphics& g) override             { g.fillAll (colour); }
            juce::Colour colour;
        };

        Row row { name, {} };

        for (juce::String state : stateNames)
        {
            // Window and widget are new for each state, so that nothing of the last one, such as
            // focus or a half-finished fade, shows in the next.
            Window window (background);
            const auto widget = make();
            // Eight more than the widget, which sits at 4, 4: a border of four pixels on each side
            // stays free.
            window.setBounds (100, 100, width + 8, height + 8);
            widget->setBounds (4, 4, width, height);
            widget->setEnabled (state != "disabled");
            window.addAndMakeVisible (*widget);
            window.addToDesktop (0);
            window.setVisible (true);

            const auto middle = widget->getLocalBounds().getCentre();
            const bool isUnderMouse = state == "over" || state == "pressed";
            // The point 1, 1 lies in that border, so there the pointer is in the window but not
            // over the widget.
            const auto place = isUnderMouse ? window.getLocalPoint (widget.get(), middle) : juce::Point<int> (1, 1);
            const auto sendMouse = [&] (juce::ModifierKeys mods)
            {
                window.getPeer()->handleMouseEvent (juce::MouseInputSource::InputSourceType::mouse, place.toFloat(), mods, 0, 0,
                                                    juce::Time::currentTimeMillis());
            };

            juce::Desktop::setMousePosition (window.localPointToGlobal (place));
            // The states without the mouse wait as well, until the widget no longer believes that
            // the pointer is over it.
            EXPECT_TRUE (pumpUntil ([&]
            {
                sendMouse ({});              // the display tells only once, perhaps before the window was there
                return widget->isMouseOver (true) == isUnderMouse;
            }, 2000)) << name << " " << state;

            // Trees and lists are laid out only now.
            pumpPosted();
            sendMouse ({});

            if (state == "pressed")
                sendMouse (juce::ModifierKeys::leftButtonModifier);

            // The window takes the focus first, so that the widget's getting it afterwards is a
            // change. Neither wait is checked; a widget that takes no focus just costs its 200 ms.
            if (state == "focused")
            {
                window.setWantsKeyboardFocus (true);
                window.toFront (true);
                window.grabKeyboardFocus();
                pumpUntil ([&] { return window.hasKeyboardFocus (false); }, 200);
                window.getPeer()->handleKeyPress (juce::KeyPress (juce::KeyPress::F12Key));    // the focus comes by the keyboard
                widget->grabKeyboardFocus();
                pumpUntil ([&] { return widget->hasKeyboardFocus (true); }, 200);    // some never take it
            }

            // The window is taken and not the widget, so the picture includes the border.
            row.pictures.push_back (window.createComponentSnapshot (window.getLocalBounds()));

            if (state == "pressed")
            {
                // The release must still be sent, or the button would count as held down in the
                // windows that follow.
                widget->setEnabled (false);      // so that the release does nothing
                sendMouse ({});
            }
        }

        rows.push_back (std::move (row));
    }

    static juce::Rectangle<int> sizeOf (const std::vector<juce::Image>& pictures)
    {
        juce::Rectangle<int> size;

        // Two pictures of 20 and 100 pixels make 36 + 16 + 100 + 16 = 168. draw() moves on by the
        // same sum, so the two have to be changed together.
        for (auto& p : pictures)
            size.setSize (size.getWidth() + juce::jmax (leastWidth, p.getWidth()) + margin, juce::jmax (size.getHeight(), p.getHeight()));

        return size;
    }

    juce::Image WidgetSheet::draw (const juce::String& title) const
    {
        // The height starts at 2 * 16 + 24 = 56, which is also where the first row is drawn below.
        // Both passes then add the row's height and a margin.
        int width = 0, height = 2 * margin + 24;

        for (auto& row : rows)
        {
            width = juce::jmax (width, sizeOf (row.pictures).getWidth());
            height += sizeOf (row.pictures).getHeight() + margin;
        }

        // The memory is not cleared, so the fill below must cover the whole of it.
        juce::Image image (juce::Image::RGB, width + nameWidth + margin, height, false);
        juce::Graphics g (image);
        g.fillAll (background);
        g.setColour (text);
        g.setFont (juce::Font (18.0f, juce::Font::bold));
        g.drawText (title, margin, margin, width, 20, juce::Justification::centredLeft);
        int y = margin + 24 + margin;

        for (auto& row : rows)
        {
            int x = nameWidth + margin;
            g.setFont (13.0f);
            g.drawFittedText (row.name, margin, y, nameWidth - margin, 32, juce::Justification::topLeft, 2);

            for (std::size_t i = 0; i < row.pictures.size(); ++i)
            {
                if (row.pictures.size() == std::size (stateNames))
                {
                    g.setFont (9.0f);
                    g.drawText (stateNames[i], x + 4, y - 11, 60, 11, juce::Justification::centredLeft);
                }

                g.drawImageAt (row.pictures[i], x, y);
                x += juce::jmax (leastWidth, row.pictures[i].getWidth()) + margin;
            }

            y += sizeOf (row.pictures).getHeight() + margin;
        }

        return image;
    }

    void WidgetSheet::drawAll (juce::Colour background, juce::Colour text)
    {
        // Sections flow into columns.
        constexpr int columnHeight = 1500;
        std::vector<std::pair<juce::Point<int>, juce::Image>> places;
        juce::Point<int> next;
        juce::Rectangle<int> whole;

        for (auto& [title, fill] : sections())
        {
            WidgetSheet sheet;
            sheet.background = background;
            sheet.text = text;
            fill (sheet);
            const auto image = sheet.draw (title);
            savePicture (image, "widgets-" + title.toLowerCase().replaceCharacter (' ', '-'));

            // A column ends when the next sheet would pass its height: after one of 900, one of
            // 700 would reach 1600 and goes to the right of everything so far. At the top of a
            // column any height is accepted, or a sheet taller than 1500 would find no place.
            if (next.y > 0 && next.y + image.getHeight() > columnHeight)
                next = { whole.getWidth(), 0 };

            places.push_back ({ next, image });
            whole = whole.getUnion ({ next.x, next.y, image.getWidth(), image.getHeight() });
            next.y += image.getHeight();
        }

        // The size is known only after the last section, so the sheets are kept and drawn in a
        // second pass.
        const juce::Image all (juce::Image::RGB, whole.getWidth(), whole.getHeight(), false);
        juce::Graphics g (all);
        g.fillAll (background);

        for (auto& [at, image] : places)
            g.drawImageAt (image, at.x, at.y);

        savePicture (all, "widgets");
    }
}
