/*
 * Builds a panel with one group for each entry of the kinds table, holding a path field and a
 * button to browse for the application. An Editor knows its entry by index and reaches the
 * preference through the member pointers there, so the entries share one set of code. Keystrokes
 * go straight into the preference, while store() finishes the job once typing ends or a file is
 * chosen.
 */
#include <korvane3/shell/preferences/KvPrefExternalEditorComp.h>
#include <widgetry/dialogs/ChooseFile.h>
#include <widgetry/skin/SkinSelector.h>
#include <toolkit/TypedPath.h>

using juce::String;

namespace
{
    struct Kind
    {
        const char *title, *description, *question;
        String GeneralPreferences::* path;
        void (KvUserPreferences::* choose) (const String&);    // also enters the application into a menu; null: it has none
    };
}

static constexpr Kind kinds[] =
{
    { "External Editor for Adobe Illustrator Content", "Choose an External Editor which supports Illustrator file format",
      "Choose External Editor",
      &GeneralPreferences::externalEditorPathForIllustrator, &KvUserPreferences::SetExternalEditorPathForIllustrator },
    { "External Editor for Adobe Photoshop Content", "Choose an External Editor for Layered Photoshop Content", "Choose External Editor",
      &GeneralPreferences::externalEditorPath, &KvUserPreferences::SetExternalEditorPath },
    { "Locate Adobe Photoshop", "Locate Adobe Photoshop CS2 or above for saving Tz Fonts as layer groups",
      "Choose Adobe Photoshop CS2 or above",
      &GeneralPreferences::photoshopPath, nullptr },
    { "External Editor for Cutoutia contents", "Choose an External Editor for Cutoutia Content",
      "Choose an External Editor for Cutoutia Contents",
      &GeneralPreferences::ctaExternalEditorPath, nullptr }
};

KvPrefExternalEditorComp::Editor::Editor (int i) : index (i), description ({}, kinds[i].description)
{
    auto& skin = SkinSelector::getSkinInstance();
    description.setFont (skin.getFont (12));
    description.setColour (juce::Label::textColourId, skin.getDialogboxTextColour());
    path.setSelectAllWhenFocused (true);
    // False holds back the change message, so opening the page writes nothing.
    path.setText (preferences().*kinds[index].path, false);

    // Text still being typed is already in the preference, even if the field never loses focus
    // before the dialog goes.
    path.onTextChange = [this] { preferences().*kinds[index].path = path.getText(); };
    path.onFocusLost = path.onReturnKey = path.onEscapeKey = [this] { store(); };
    button.onClick = [this] { browse(); };

    addAndMakeVisible (description);
    addAndMakeVisible (path);
    addAndMakeVisible (button);
}

// Only when the path is complete: each application that exists would stay in the menus.
void KvPrefExternalEditorComp::Editor::store()
{
    // Text that typedFile() makes no file of is stored as it was typed.
    const auto typed = typedFile (path.getText());
    const auto editor = typed != juce::File() ? typed.getFullPathName() : path.getText();

    if (auto choose = kinds[index].choose)
        (KvUserPreferences::getInstance()->*choose) (editor);
    else
        preferences().*kinds[index].path = editor;
}

void KvPrefExternalEditorComp::Editor::browse()
{
    const auto file = Utilities::chooseFileToOpen (kinds[index].question, "*", typedFile (path.getText()).getParentDirectory());

    if (file == juce::File())
        return;

    // The field's change message only sets the preference and never enters the application into a
    // menu, hence the call to store() after it.
    path.setText (file.getFullPathName());
    store();
}

void KvPrefExternalEditorComp::Editor::resized()
{
    auto area = getLocalBounds();
    description.setBounds (area.removeFromTop (20).withTrimmedLeft (-2));
    button.setBounds (area.removeFromRight (66).withHeight (KvImageButton::usualHeight));
    path.setBounds (area.withTrimmedRight (8).withHeight (22));
}

static constexpr int groupHeight = 75, groupSpacing = 95;

// Four groups give 14 + 95 * 4 = 394: they start at 14, 109, 204 and 299, and the last ends at
// 374.
KvPrefExternalEditorComp::KvPrefExternalEditorComp() : PreferencePanel (14 + groupSpacing * (int) std::size (kinds))
{
    captionHeight = 13;
    int y = 14;

    for (int i = 0; i < (int) std::size (kinds); ++i)
    {
        addGroup (kinds[i].title, y, groupHeight);
        // The callbacks capture the Editor's address, which stays valid while the vector grows
        // because the vector holds pointers.
        auto& editor = *editors.emplace_back (std::make_unique<Editor> (i));
        editor.setBounds (indent, y + 12, 399, 48);
        addAndMakeVisible (editor);
        y += groupSpacing;
    }
}
