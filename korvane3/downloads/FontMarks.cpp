/*
 * Adds up to two marks to a thumbnail cell, both of which keep their own copy of the font's path
 * for the click. Whether the font is installed is judged by its file name, once when the marks are
 * made and again when the view mark is clicked, since it may have changed in between.
 */
#include <korvane3/downloads/FontMarks.h>
#include <korvane3/catalog/install/FontFiles.h>
#include <korvane3/downloads/PackageFonts.h>
#include <platform/desktop/Documents.h>
#include <widgetry/dialogs/MessageDialog.h>
#include <widgetry/skin/SkinImage.h>

static void viewFont (const juce::File& font, const juce::String& name)
{
    // An installed font is opened; otherwise the user is asked, and a yes installs the font
    // without opening it.
    if (FontHandler::IsFontInstalled (font.getFileName()))
        desktop::openDocument (font);
    else if (Utilities::showErrorMessageDialog (TzDialogConfirmation,
                                                "The System Font " + name.quoted() + " could not be found.Do you wish to install now?",
                                                Utilities::kButtonsYesNo) == 1)
        installSystemFont (font);
}

void addFontMarks (std::vector<RUiThumbnailCell::Mark>& marks, const juce::File& font, const juce::String& name)
{
    if (! font.hasFileExtension ("ttf;otf"))    // its name comes from outside, and it may be opened
        return;

    marks.push_back ({ .icon = "icon_popup_normal.png"_skin, .tip = "View Font", .clicked = [font, name] { viewFont (font, name); },
                       .overIcon = "icon_popup_over.png"_skin, .place = RUiThumbnailCell::Mark::onPicture });

    if (! FontHandler::IsFontInstalled (font.getFileName()))
        marks.push_back ({ .icon = "download_icon.png"_skin, .tip = "This OpenType font is not found.Click to install...",
                           .clicked = [font] { installSystemFont (font); },
                           .place = RUiThumbnailCell::Mark::topRight });
}
