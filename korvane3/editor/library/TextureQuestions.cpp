// Asks for the name, the key words and the comments of a picture that becomes a texture.
#include <korvane3/editor/library/SeamlessInfoComp.h>
#include <korvane3/presets/EffectLibrary.h>
#include <motionstage/effects/textures/FillPicture.h>
#include <motionstage/packages/PackagePictures.h>
#include <widgetry/dialogs/TzDialog.h>

// Returns true after "Save", with the texts entered in the picture. After a cancel the picture is
// as it was, since the fields are read only at the end.
static bool describe (EffectSaveInfo& picture)
{
    TzDialog dialog ("Korvane 3 - Save Texture");
    dialog.body.setMessage ("Name, keywords and comments of " + picture.path.getFileName());

    const auto addField = [&] (const juce::String& text, const char* purpose) -> juce::TextEditor&
    {
        auto& field = dialog.body.addTextBox (text);
        field.setName (purpose);
        field.setTextToShowWhenEmpty (purpose, juce::Colours::grey);
        return field;
    };

    const auto &name = addField (picture.name, "Name"), &keywords = addField (picture.keywords, "Keywords"), &comments = addField (picture.comments, "Comments");
    enum { cancel, save, checkTiling };
    dialog.body.addButton ("Check Tiling", checkTiling);
    dialog.body.addButton ("Save", save, juce::KeyPress (juce::KeyPress::returnKey));
    dialog.body.addButton ("Cancel", cancel, juce::KeyPress (juce::KeyPress::escapeKey));

    // "Check Tiling" shows the picture in the form without answers and then runs the same dialog
    // again. Any other answer but "Save" cancels.
    for (int answer; (answer = dialog.run (440, 220)) != save;)
    {
        if (answer != checkTiling)
            return false;

        Canvas pixels;
        FillPicture::readFile (picture.path, pixels);
        SeamlessInfoComp::runModally (PackagePictures::imageOf (pixels), true);
    }

    // A name of nothing but blanks leaves the old one. Trimming serves only this test, so blanks
    // around a real name are kept.
    picture = { name.getText().trim().isNotEmpty() ? name.getText() : picture.name, keywords.getText(), comments.getText(), picture.path };
    return true;
}

// Set while the program starts, and the variable exists only for that. The pictures are asked
// about in turn, and the first cancel ends it with false, though those before it keep their new
// texts. An empty list gives true.
static const bool isOffered = (EffectLibrary::describePictures = [] (auto& pictures) { return std::all_of (pictures.begin(), pictures.end(), describe); }, true);
