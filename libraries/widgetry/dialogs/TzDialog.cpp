/*
 * Builds a dialog from a message, a picture chosen by the title, rows in the order of their
 * adding, a check box and buttons, and runs it modally. Callers fill `body` first and then call
 * TzDialog::run(), which asks getHeightNeeded() for the size, places the window and blocks until
 * an answer comes. getHeightNeeded(), resized() and paint() all lay out the message through
 * layOutMessage() with the width of getTextArea(); a change to the layout has to be made in
 * measuring and placing alike.
 */
#include <widgetry/dialogs/TzDialog.h>
#include <platform/desktop/Documents.h>
#include <platform/media/ForeignPicture.h>
#include <widgetry/buttons/CheckButton.h>
#include <widgetry/buttons/StateButtons.h>
#include <widgetry/dialogs/MenuBarLock.h>
#include <widgetry/lists/KvMyTableListBox.h>
#include <widgetry/skin/KvLookAndFeel.h>
#include <widgetry/skin/SkinSelector.h>
#include <widgetry/text/LongText.h>

using juce::Rectangle;
using juce::String;

static constexpr int rowHeight = 22, gap = 8;
// What rows and check box leave free at the bottom for the buttons.
static constexpr int bottomMargin = DialogContent::buttonRow + gap;

static juce::Image getIconImage (const String& title)
{
    static constexpr std::pair<const char*, SkinImage> icons[] =
    {
        { TzDialogNotification, "icon_error.png"_skin },        { TzDialogRender, "icon_render.png"_skin },
        { FormNotification,     "icon_error.png"_skin },
        { "About",              "icon_helpnew.png"_skin },      { TzDialogInstall, "icon_install.png"_skin },
        { TzDialogConfirmation, "icon_confirm.png"_skin },      { ProgressWindow, "icon_progress.png"_skin },
        { TzDialogUninstall,    "icon_uninstall.png"_skin },    { TzDialogSkin, "icon_skin.png"_skin },
        { TzDialogError,        "icon_skin.png"_skin },         { "Browse", "icon_browse.png"_skin },
        { InfoDialog,           "icon_information.png"_skin },  { TzDialogInstallDisc, "disc_not_found.png"_skin },
        { SavePreset,           "icon_preset.png"_skin },       { "Warning", "icon_error.png"_skin }
    };

    // Upper and lower case don't matter. A title that isn't in the table gives a null image, and
    // the text then starts further left.
    const auto* found = std::find_if (std::begin (icons), std::end (icons),
                                      [&] (auto& entry) { return title.equalsIgnoreCase (entry.first); });
    return found != std::end (icons) ? found->second.get() : juce::Image();
}

TzDialogContent::TzDialogContent (const String& title) : DialogContent (title), icon (getIconImage (title)) {}

void TzDialogContent::setMessage (const String& newMessage)
{
    constexpr int mostLetters = 20'000;    // each is measured, and a stranger may have written them
    // 25,000 letters become the first 20,000 and "...". The description gets the shortened text
    // too, and run() takes it from there for the log and the scrolling list.
    message = newMessage.length() <= mostLetters ? newMessage : newMessage.substring (0, mostLetters) + "...";
    setDescription (message);
    repaint();
}

void TzDialogContent::setIcon (const juce::Image& picture)
{
    icon = picture;
    // The width of the picture decides where the text starts, so everything is placed anew.
    resized();
}

void TzDialogContent::setProductNameAndVolumeID (const String& productFolder, int volume)
{
    const auto file = juce::File (ProgramState::get().getProductSpecificFolder())
                          .getChildFile (productFolder)
                          .getChildFile ("disc_" + String (volume) + ".png");

    // If the file can't be loaded, the picture that belongs to the title stays.
    if (const auto disc = media::loadForeignPicture (file); disc.isValid())
        icon = disc;

    resized();
}

void TzDialogContent::addCheckButton (const String& caption, bool isTicked)
{
    // There is one check box at most: a second call replaces the first.
    checkButton = std::make_unique<CheckButton> (caption);
    checkButton->setToggleState (isTicked, juce::dontSendNotification);
    checkButton->setColour (juce::ToggleButton::textColourId, SkinSelector::getSkinInstance().getColour (textColour));
    checkButton->setExplicitFocusOrder (3);          // the text box or the default button has the focus at first
    addAndMakeVisible (*checkButton);
    resized();
}

bool TzDialogContent::getCheckButtonStatus() const     { return checkButton != nullptr && checkButton->getToggleState(); }

// Takes the component over and returns a reference that stays good while the row exists, since a
// growing `rows` moves only the pointers. `height` is fixed, or the minimum for a row that takes
// what is left.
template <typename Type>
Type& TzDialogContent::addRow (std::unique_ptr<Type> component, int height, bool takesWhatIsLeft)
{
    auto& added = *component;
    rows.push_back ({ std::move (component), height, takesWhatIsLeft });
    addAndMakeVisible (added);
    resized();
    return added;
}

juce::TextEditor& TzDialogContent::addTextBox (const String& text)
{
    // getTextBoxText() reads the box added last.
    textBox = &addRow (std::make_unique<juce::TextEditor>(), rowHeight);
    textBox->setFont (SkinSelector::getSkinInstance().getFont (13.0f));
    textBox->setText (text, false);
    textBox->setSelectAllWhenFocused (true);
    textBox->setExplicitFocusOrder (1);
    // The editor takes these keys for itself while it has the focus. Handed on, they reach the
    // dialog as if pressed outside the box.
    textBox->onReturnKey = [this] { keyPressed (juce::KeyPress (juce::KeyPress::returnKey)); };
    textBox->onEscapeKey = [this] { keyPressed (juce::KeyPress (juce::KeyPress::escapeKey)); };
    return *textBox;
}

String TzDialogContent::getTextBoxText() const         { return textBox != nullptr ? textBox->getText() : String(); }

juce::ComboBox& TzDialogContent::addComboBox (const String& name, const juce::StringArray& items)
{
    auto& box = addRow (std::make_unique<juce::ComboBox> (name), rowHeight);
    // Ids start at 1, because the toolkit uses 0 for "nothing selected": the first item has id 1,
    // the second 2.
    box.addItemList (items, 1);
    return box;
}

void TzDialogContent::addWebLink (const String& text, const String& address, bool closesDialog)
{
    auto& link = addRow (std::make_unique<LinkButton> (text), rowHeight);
    link.font = SkinSelector::getSkinInstance().getFont (14.0f);
    link.colour = SkinColour::BatchItemBorderSelectedColour;
    link.justification = juce::Justification::centred;
    link.onClick = [this, address, closesDialog]
    {
        desktop::openAddress (address);

        // Looked up at the click, when the content is in its window. The dialog then answers 0, so
        // no button whose answer must be told apart may share that number.
        if (auto* window = closesDialog ? getParentComponent() : nullptr)
            window->exitModalState (0);
    };
}

// The bar keeps a reference to `progress` and watches it, so setProgress() only has to write the
// number.
void TzDialogContent::addProgressBarComponent()        { addRow (std::make_unique<juce::ProgressBar> (progress), rowHeight); }
void TzDialogContent::setProgress (double value)       { progress = value; }

void TzDialogContent::addListViewPortComponent (const juce::StringArray& lines, bool ofSentences)
{
    auto& list = addRow (std::make_unique<juce::TextEditor>(), 80, true);
    // Sentences wrap at the edge; other lines, such as paths, stay whole and scroll sideways.
    list.setMultiLine (true, ofSentences);
    list.setReadOnly (true);
    list.setCaretVisible (false);
    list.setFont (SkinSelector::getSkinInstance().getFont (13.0f));
    list.setText (asMuchAsCanBeShown (lines.joinIntoString (ofSentences ? "\n\n" : "\n")), false);
}

juce::TableHeaderComponent& TzDialogContent::addTableListBoxComponent (juce::TableListBoxModel& model)
{
    // The table keeps only a pointer to the model, which the caller must hold until the dialog is
    // gone.
    auto& table = addRow (std::make_unique<KvMyTableListBox> ("Tz Dialog Tablelistbox", &model), 80, true);
    // The header is invisible, yet the caller needs it to add the columns.
    table.setHeaderHeight (0);
    return table.getHeader();
}

// Stands outside the rows, at `bounds` within the content. resized() doesn't move it, and
// getHeightNeeded() only sees to it that the buttons come below.
void TzDialogContent::addCustomCompoent (std::unique_ptr<juce::Component> component, Rectangle<int> bounds)
{
    customComponent = std::move (component);
    customComponent->setBounds (bounds);
    addAndMakeVisible (*customComponent);
}

//---- Layout: the message, the rows below it, the check box, the buttons

Rectangle<int> TzDialogContent::getTextArea (int width) const
{
    // A picture 48 wide leaves the text at 109, one 200 wide moves it to 224. The height is 0
    // because each caller sets its own.
    const int left = icon.isValid() ? juce::jmax (109, icon.getWidth() + 24) : DialogStyle::get().textWithoutPicture;
    return { left, DialogStyle::get().textTop, width - left - 23, 0 };
}

// The toolkit breaks lines only between words, and a path is one word. It is broken behind a slash where it has one.
static String withLongWordsBroken (const String& message, const juce::Font& font, float width)
{
    constexpr int mostLetters = 300;    // no line has more, unless they can't be seen
    String broken, word;

    // Gathers a word letter by letter, and starts a new line before the letter that would make it
    // too wide. White space passes through as it is.
    for (const auto letter : message)
    {
        if (juce::CharacterFunctions::isWhitespace (letter))
        {
            broken << std::exchange (word, {}) << String::charToString (letter);
            continue;
        }

        // One font height is kept in reserve: with a width of 300 and a height of 15, a word is
        // broken beyond 285. The limit on letters also bounds the work, as the whole word is
        // measured again for each letter.
        if (word.isNotEmpty() && (font.getStringWidthFloat (word + letter) > width - font.getHeight() || word.length() >= mostLetters))
        {
            // "/home/user/pro" is cut behind "/home/user/", and "pro" goes on in the next line. A
            // slash at the very start doesn't count, or it would stand alone in its line.
            const int end = word.lastIndexOfChar ('/') > 0 ? word.lastIndexOfChar ('/') + 1 : word.length();
            broken << word.substring (0, end) << "\n";
            word = word.substring (end);
        }

        word += letter;
    }

    return broken + word;
}

juce::TextLayout TzDialogContent::layOutMessage (int width) const
{
    auto& skin = SkinSelector::getSkinInstance();
    juce::AttributedString text;
    const auto font = skin.getFont (fontHeight);
    text.append (withLongWordsBroken (message, font, (float) getTextArea (width).getWidth()), font, skin.getColour (textColour));
    juce::TextLayout layout;
    layout.createLayout (text, (float) getTextArea (width).getWidth());
    return layout;
}

// Rounded up, so that 40.2 becomes 41 and the last line isn't clipped.
static int heightOf (const juce::TextLayout& layout)    { return juce::roundToInt (std::ceil (layout.getHeight())); }

int TzDialogContent::getHeightNeeded (int width) const
{
    constexpr int air = 6;    // more above the buttons than where the height is given
    // A row of 22 and a check box add 30 each to this, gaps included.
    int height = DialogStyle::get().textTop + heightOf (layOutMessage (width)) + air + bottomMargin;

    for (auto& row : rows)
        height += gap + row.height;

    if (checkButton != nullptr)
        height += gap + rowHeight;

    // Not added but compared, since this component may stand beside the text and the rows.
    if (customComponent != nullptr)
        height = juce::jmax (height, customComponent->getBottom() + bottomMargin);

    return juce::jmax (height, icon.isValid() ? icon.getHeight() + 17 : 0);
}

void TzDialogContent::resized()
{
    DialogContent::resized();
    const auto text = getTextArea (getWidth());
    // The check box is taken off the bottom and the message off the top; the rows share what
    // remains between them.
    auto area = text.withHeight (getHeight() - DialogStyle::get().textTop - bottomMargin);

    if (checkButton != nullptr)
    {
        checkButton->setBounds (area.removeFromBottom (rowHeight));
        area.removeFromBottom (gap);
    }

    // An empty message takes no height at all. run() relies on this when it moves a long text into
    // a list.
    area.removeFromTop (message.isEmpty() ? 0 : heightOf (layOutMessage (getWidth())));
    int below = 0;

    for (auto& row : rows)
        below += gap + row.height;

    for (auto& row : rows)
    {
        // From here on `below` is what the later rows need. With rows of 22, 80 and 22 it starts
        // at 148 and is 30 at the second; if that one takes what is left, it gets the remaining
        // height less 30, but at least 80.
        below -= gap + row.height;
        area.removeFromTop (gap);
        row.component->setBounds (area.removeFromTop (row.takesWhatIsLeft ? juce::jmax (row.height, area.getHeight() - below)
                                                                          : row.height));
    }
}

void TzDialogContent::paint (juce::Graphics& g)
{
    DialogContent::paint (g);

    // Pictures of discs are larger and stand at the edge.
    if (icon.isValid())
        g.drawImageAt (icon, icon.getWidth() <= 80 ? DialogStyle::get().picture.x : 0, DialogStyle::get().picture.y);

    const auto layout = layOutMessage (getWidth());
    layout.draw (g, getTextArea (getWidth()).withHeight (heightOf (layout)).toFloat());
}

//---- The window

TzDialog::TzDialog (const String& title)
    : FakeWindow (title, false), body (setContentComponent (std::make_unique<TzDialogContent> (title)))
{
}

// Call this before run(): the corner gets its place only in resized(), and run() makes the opening
// size the smallest one.
void TzDialog::letUserResize()
{
    corner = std::make_unique<juce::ResizableCornerComponent> (this, &keepsSize);
    addAndMakeVisible (*corner);
}

void TzDialog::resized()
{
    FakeWindow::resized();

    if (corner != nullptr)
        corner->setBounds (getLocalBounds().removeFromBottom (16).removeFromRight (16));
}

static int numRunning = 0;

bool TzDialog::isAnyRunning()    { return numRunning > 0; }

// The width grows in steps of 60 while it is below 700, so 390 can end at 750. `height` is a
// minimum for the whole window, title bar included.
int TzDialog::run (int width, int height)
{
    // A long message makes the dialog wider before it gets as high as it is wide.
    while (width < 700 && body.getHeightNeeded (width) > width)
        width += 60;

    const int needed = juce::jmax (height, body.getHeightNeeded (width) + KvLookAndFeel::titleBarHeight);
    const auto place = Utilities::getXY (width, needed);

    // What is longer than the monitor is high scrolls, or its buttons couldn't be reached.
    if (const auto message = body.getDescription(); place.getHeight() < needed)
    {
        // The text moves from the message into a scrolling row that takes the height left over.
        // Emptying the message also empties the description, which is therefore set again
        // afterwards.
        body.setMessage ({});
        body.addListViewPortComponent ({ message }, true);
        body.setDescription (message);
    }

    setBounds (place);
    keepsSize.setMinimumSize (place.getWidth(), place.getHeight());
    // Holds the menus until the modal loop below has returned.
    const MenuBarLock lock;

    if (! ProgramState::get().hasMainWindow)    // all that such a program does shows in its dialogs
        juce::Logger::writeToLog ("Shown: " + body.getDescription());

    // Dialogs can nest: a second one raises the number from 1 to 2, and its end puts back 1, so
    // isAnyRunning() stays true for the outer one.
    const juce::ScopedValueSetter<int> running (numRunning, numRunning + 1);
    return runModalLoop();
}
