#include <kit/skin/uncalled/KvSkinsListBox.h>
#include <kit/widgets/RememberingField.h>
#include <widgetry/buttons/KvImageButton.h>
#include <widgetry/buttons/KvImageToggleButton.h>
#include <widgetry/dialogs/ProgressDialog.h>
#include <widgetry/dialogs/TzDialog.h>
#include <widgetry/layout/KvStretchableLayoutResizerBar.h>
#include <widgetry/skin/KvLookAndFeel.h>
#include <widgetry/skin/KvPopupMenuLookAndFeel.h>
#include <widgetry/skin/SkinSelector.h>
#include <widgetry/values/KvSlider.h>
#include <testkit/WidgetSheet.h>

using test::WidgetSheet;

template <typename Type, typename... Arguments>
static auto make (std::function<void (Type&)> prepare, Arguments... arguments)
{
    return [=]
    {
        auto widget = std::make_unique<Type> (arguments...);
        prepare (*widget);
        return widget;
    };
}

static const WidgetSheet::Section buttons ("Buttons", [] (WidgetSheet& sheet)
{
    const auto plain = [] (auto&) {};
    sheet.states ("Caption 17", make<KvImageButton> (plain, "Render"), 66, 17);
    sheet.states ("Caption 21", make<KvImageButton> (plain, "Render"), 66, 21);
    sheet.states ("Caption 25", make<KvImageButton> (plain, "Apply Skin"), 87, 25);
    sheet.states ("Toggled look",
                  make<KvImageButton> ([] (auto& b) { b.useToggleLook = true; b.setToggleState (true, juce::dontSendNotification); },
                                       "General"), 87, 25);

    for (int type : { juce::DocumentWindow::closeButton, juce::DocumentWindow::minimiseButton, juce::DocumentWindow::maximiseButton })
    {
        const auto makeButton = [type]
        {
            return std::unique_ptr<juce::Component> (juce::LookAndFeel::getDefaultLookAndFeel().createDocumentWindowButton (type));
        };

        sheet.states ("Window button", makeButton, 13, 13);
    }

    sheet.states ("Check box", make<juce::ToggleButton> (plain, "Auto Play"), 110, 20);
    sheet.states ("Check box, on",
                  make<juce::ToggleButton> ([] (auto& b) { b.setToggleState (true, juce::dontSendNotification); }, "Auto Play"), 110, 20);
    sheet.states ("Radio button", make<juce::ToggleButton> ([] (auto& b) { b.setRadioGroupId (1); }, "One File"), 110, 20);
    sheet.states ("Radio button, on, long",
                  make<juce::ToggleButton> ([] (auto& b) { b.setRadioGroupId (1); b.setToggleState (true, juce::dontSendNotification); },
                                             "Install previews from product DVD locally on my hard drive."), 180, 48);
    sheet.states ("Plain button", make<juce::TextButton> (plain, "Open"), 80, 24);
});

static const WidgetSheet::Section values ("Values", [] (WidgetSheet& sheet)
{
    const auto slider = [] (juce::Slider::SliderStyle style)
    {
        return [style] (KvSlider& s)
        {
            s.setSliderStyle (style);
            s.setTextBoxStyle (juce::Slider::NoTextBox, true, 0, 0);
            s.setRange (0, 100);

            if (s.isThreeValue() || s.isTwoValue())
                s.setMinAndMaxValues (20, 80);

            if (! s.isTwoValue())
                s.setValue (40);
        };
    };

    sheet.states ("Slider", make<KvSlider> (slider (juce::Slider::LinearHorizontal), "s"), 120, 14);
    sheet.states ("Slider, 10 high", make<KvSlider> (slider (juce::Slider::LinearHorizontal), "s"), 120, 10);
    sheet.states ("Two values", make<KvSlider> (slider (juce::Slider::TwoValueHorizontal), "s"), 120, 14);
    sheet.states ("Three values", make<KvSlider> (slider (juce::Slider::ThreeValueHorizontal), "s"), 120, 20);
    sheet.states ("Upright", make<KvSlider> (slider (juce::Slider::LinearVertical), "s"), 40, 100);
    sheet.states ("Rotary", make<KvSlider> (slider (juce::Slider::Rotary), "s"), 29, 29);
    sheet.states ("Bar", make<KvSlider> (slider (juce::Slider::LinearBar), "s"), 120, 20);

    const auto scrollBar = [] (juce::ScrollBar& bar)
    {
        bar.setRangeLimits (0, 100);
        bar.setCurrentRange (20, 40);
        bar.setAutoHide (false);
    };
    sheet.states ("Scroll bar", make<juce::ScrollBar> (scrollBar, true), 13, 110);
    sheet.states ("Scroll bar", make<juce::ScrollBar> (scrollBar, false), 120, 13);

    static double done = 0.45;
    struct Bar : juce::ProgressBar { Bar() : ProgressBar (done) {} };
    sheet.states ("Progress bar", make<Bar> ([] (auto&) {}), 120, 22);
});

static const WidgetSheet::Section texts ("Texts and choices", [] (WidgetSheet& sheet)
{
    sheet.states ("Label", make<KvLabel> ([] (auto& l) { l.setEditable (true); }, "name", "Summer sky"), 120, 20);
    sheet.states ("Text editor",
                  make<juce::TextEditor> ([] (auto& e) { e.setText ("Summer sky", false); e.setSelectAllWhenFocused (true); }), 120, 22);

    const auto combo = [] (juce::ComboBox& box) { box.addItemList ({ "HD 1080p", "SD" },
                                                                   1); box.setSelectedId (1, juce::dontSendNotification); };
    sheet.states ("Combo box", make<juce::ComboBox> (combo), 120, 15);
    sheet.states ("Combo box, dialog", make<juce::ComboBox> (combo), 120, 22);
});

// A menu's window, shown without waiting for the choice.
static void showMenu (WidgetSheet& sheet, const juce::String& name, juce::LookAndFeel* look)
{
    juce::PopupMenu more, menu;
    more.addItem (1, "As Template");
    juce::PopupMenu::Item withKey ("Save Batch");
    withKey.itemID = 2;
    withKey.shortcutKeyDescription = "ctrl + S";
    menu.addItem (withKey);
    menu.addItem (3, "Large Thumbnails", true, true);
    menu.addItem (4, "Small Thumbnails", false);
    menu.addSeparator();
    menu.addSubMenu ("Export", more);
    menu.setLookAndFeel (look);
    menu.showMenuAsync (juce::PopupMenu::Options().withTargetScreenArea ({ 200, 200, 1, 1 }), nullptr);

    auto* window = juce::Component::getCurrentlyModalComponent();
    ASSERT_NE (window, nullptr);
    window->keyPressed (juce::KeyPress (juce::KeyPress::downKey));
    sheet.picture (name, *window);
    juce::PopupMenu::dismissAllActiveMenus();
    test::pumpPosted();
}

static const WidgetSheet::Section menus ("Menus and tabs", [] (WidgetSheet& sheet)
{
    KvPopupMenuLookAndFeel ofValues;
    showMenu (sheet, "Menu", nullptr);
    showMenu (sheet, "Menu of values", &ofValues);

    struct Menus : juce::MenuBarModel
    {
        explicit Menus (juce::StringArray n) : names (std::move (n)) {}
        juce::StringArray getMenuBarNames() override                           { return names; }
        juce::PopupMenu getMenuForIndex (int, const juce::String&) override    { return {}; }
        void menuItemSelected (int, int) override {}
        juce::StringArray names;
    };
    static Menus all ({ "File", "Edit", "Batch", "Wizards", "Window", "Help", "Korvane 3" }), few ({ "Batch", "Korvane 3" });
    juce::MenuBarComponent bar (&all);
    bar.setSize (450, 22);
    sheet.picture ("Menu bar", bar);
    sheet.states ("Menu bar", make<juce::MenuBarComponent> ([] (auto& b) { b.setModel (&few); }), 130, 22);

    const auto tabs = [] (juce::TabbedButtonBar& bar) { bar.addTab ("Speed", {}, 0); bar.addTab ("Settings", {}, 1); };
    sheet.states ("Tabs", make<juce::TabbedButtonBar> (tabs, juce::TabbedButtonBar::TabsAtTop), 200, 30);

    const auto header = [] (juce::TableHeaderComponent& h)
    {
        h.addColumn ("Name", 1, 120);
        h.addColumn ("Length", 2, 80);
        h.setSortColumnId (2, true);
    };
    sheet.states ("Table header", make<juce::TableHeaderComponent> (header), 200, 21);
    static juce::StretchableLayoutManager panes;
    sheet.states ("Divider", make<KvStretchableLayoutResizerBar> ([] (auto&) {}, &panes, 1, true, false), 5, 90);

    struct Tip : juce::Component
    {
        void paint (juce::Graphics& g) override    { getLookAndFeel().drawTooltip (g, text, getWidth(), getHeight()); }
        juce::String text;
    };

    for (auto* text : { "Clear Batch List",
                        "Renders every item of the batch list with the settings that it was given, one after the other, into the folder "
                        "below." })
    {
        Tip tip;
        tip.text = text;
        tip.setSize (0, 0);
        tip.setBounds (tip.getLookAndFeel().getTooltipBounds (text, {}, { 0, 0, 1280, 1024 }));
        sheet.picture ("Tool tip", tip);
    }
});

static const WidgetSheet::Section windows ("Windows", [] (WidgetSheet& sheet)
{
    struct Window : juce::DocumentWindow
    {
        explicit Window (const char* title) : DocumentWindow (title, SkinSelector::getSkinInstance().getBackgroundColour(), allButtons)
        {
            setUsingNativeTitleBar (false);
            setTitleBarHeight (KvLookAndFeel::titleBarHeight);
            setResizable (true, true);
            setBounds (100, 100, 420, 90);
            setVisible (true);
        }
    };

    Window mainWindow (MainDialogWindow), other ("Catalog Manager");
    sheet.picture ("Main window", mainWindow);
    sheet.picture ("Other window", other);

    juce::WildcardFileFilter all ("*", "*", "All files");
    juce::FileBrowserComponent files (juce::FileBrowserComponent::openMode | juce::FileBrowserComponent::canSelectFiles,
                                      juce::File ("/usr/share"), &all, nullptr);
    juce::FileChooserDialogBox chooser ("Choose a file", "The batch list to open", files, false,
                                        SkinSelector::getSkinInstance().getDialogboxBackgroundColour());
    chooser.setBounds (100, 100, 460, 300);
    chooser.setVisible (true);
    test::pumpUntil ([&] { return false; }, 300);
    sheet.picture ("File chooser", chooser);

    KvSkinsListBox skins ("Skins");
    skins.setSize (200, 60);
    skins.selectRow (0);
    sheet.picture ("Skins", skins);
});

static const WidgetSheet::Section messages ("Dialogs", [] (WidgetSheet& sheet)
{
    const auto show = [&] (const juce::String& name, TzDialog& dialog, int width = 390, int height = 145)
    {
        test::ModalAnswers answers ({ [&] (juce::Component& window)
        {
            test::pumpUntil ([&] { return window.hasKeyboardFocus (true); }, 500);
            sheet.picture (name, window);
            window.exitModalState (0);
        } });
        dialog.run (width, height);
    };

    TzDialog question (TzDialogConfirmation);
    question.body.addButton ("OK", 1);
    question.body.addButton ("Cancel", 0);
    question.body.addCheckButton ("Do not show this message again.");
    question.body.setMessage ("Are you sure you want to clear the Batch List?");
    show ("Question", question);

    TzDialog longMessage (TzDialogNotification);
    longMessage.body.addButton ("Continue Installation", 1);
    longMessage.body.addButton ("Reinstall", 2);
    longMessage.body.addButton ("Cancel", 0);
    longMessage.body.setMessage (juce::String::repeatedString ("The previews of this volume are on another disc. ", 14));
    show ("Long message", longMessage);

    TzDialog form ("Korvane 3 - New List");
    form.body.addButton ("OK", 1);
    form.body.addButton ("Cancel", 0);
    form.body.setMessage ("Name of the new list:");
    form.body.addTextBox ("My List 1");
    form.body.addComboBox ("combobox", { "HD", "SD" }).setSelectedId (1);
    show ("Form", form);

    TzDialog list (InfoDialog);
    list.body.addButton ("OK", 1);
    list.body.setMessage ("These files are damaged:");
    list.body.addListViewPortComponent ({ "Skies/Morning.mov", "Skies/Noon.mov", "Skies/Evening.mov", "Skies/Night.mov", "Waters/Lake.mov",
                                          "Waters/Sea.mov", "Waters/River.mov" });
    show ("List", list, 390, 200);
});

static void showProgress (WidgetSheet& sheet, const juce::String& name, ProgressReport::State state)
{
    ProgressReport report;
    report.change ([&] (auto& s) { s = state; });
    KvCMDialog dialog (ProgressWindow, report);
    dialog.body.addButton ("Cancel", 0);
    dialog.setSize (400, dialog.body.getHeightNeeded() + KvLookAndFeel::titleBarHeight);
    dialog.setVisible (true);

    for (int i = 0; i < 7; ++i)
        dialog.body.update();

    test::pumpUntil ([] { return false; }, 300);       // bars glide to their values
    sheet.picture (name, dialog);
}

static const WidgetSheet::Section progress ("Progress", [] (WidgetSheet& sheet)
{
    ProgressReport::State state;
    state.bars = { { 0.45, "Rendering Summer sky over the lake of the seven mountains.mov", "3 of 12" } };
    showProgress (sheet, "One bar", state);
    state.bars.push_back ({ -1, "Total", "Copying" });
    state.progressInDots = true;
    showProgress (sheet, "Two bars", state);
    state.showImage = true;
    showProgress (sheet, "Two bars, picture", state);
    state = {};
    state.message = "Korvane 3 looks for new contents.";
    state.showMessage = true;
    showProgress (sheet, "Message", state);
});

TEST (WidgetSheet, showsEveryWidgetInEveryState)
{
    KvLookAndFeel look;
    juce::LookAndFeel::setDefaultLookAndFeel (&look);
    auto& skin = SkinSelector::getSkinInstance();
    WidgetSheet::drawAll (skin.getDialogboxBackgroundColour(), skin.getDialogboxTextColour());
    juce::LookAndFeel::setDefaultLookAndFeel (nullptr);
}
