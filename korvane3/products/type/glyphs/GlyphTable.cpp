/*
 * Shows the glyphs of a face as a grid in a list box, while a thread makes their pictures. The
 * constructor collects the codes and gives the thread its own copy. From then on the timer tells
 * the thread which glyph is first in view, and repaints the list when the number of finished
 * pictures has changed. Painting takes what is there and leaves the other cells black. Rows are
 * the list's own, whereas columns are worked out here from the width, so a glyph's index is row *
 * columns + column.
 */
#include <korvane3/products/type/glyphs/GlyphTable.h>
#include <korvane3/products/type/glyphs/WholeGlyph.h>
#include <motionstage/text/TypefaceGlyphs.h>
#include <motionstage/text/glyphs/GlyphLook.h>
#include <motionstage/text/glyphs/LYGlyphCache.h>
#include <platform/media/OpenedMovie.h>
#include <widgetry/skin/SkinSelector.h>

using juce::Image;

// Leaves one pixel on each side for the frame of the cell.
static juce::Rectangle<int> pictureArea()    { return { 1, 1, GlyphsTableComp::cellWidth - 2, GlyphsTableComp::cellHeight - 2 }; }

// In white, in the middle of a picture with room around it.
static Image drawOutline (const juce::Font& font, int code)
{
    constexpr float height = 48, room = 32;
    auto outline = TypefaceGlyphs::getOutline (font, (juce::juce_wchar) code);
    outline.applyTransform (juce::AffineTransform::scale (height));
    const auto bounds = outline.getBounds();

    // A glyph without an outline, such as a space, gives an invalid picture, which painting skips.
    if (bounds.isEmpty())
        return {};

    Image picture (Image::ARGB, (int) (bounds.getWidth() + room), (int) (bounds.getHeight() + room), true, juce::SoftwareImageType());
    juce::Graphics g (picture);
    g.setColour (juce::Colours::white);
    // The bounds need not start at the origin, so centre is moved onto centre. The room of 32
    // leaves about 16 on each side.
    g.fillPath (outline, juce::AffineTransform::translation (picture.getBounds().toFloat().getCentre() - bounds.getCentre()));
    return picture;
}

// A face may have thousands of glyphs, whose pictures are large.
static Image fitCell (const Image& picture, double pixelsPerPoint)
{
    // The cell is measured in pixels of the screen, so pictures stay sharp on a dense display.
    const auto cell = pictureArea() * pixelsPerPoint;

    if (! picture.isValid() || (picture.getWidth() <= cell.getWidth() && picture.getHeight() <= cell.getHeight()))
        return picture;

    // The smaller ratio keeps the proportions: 200 x 100 in a cell of 50 x 50 gives 0.25, thus 50
    // x 25. The lower limit of 1 keeps a very flat picture from losing a side.
    const auto scale = std::min ((float) cell.getWidth() / (float) picture.getWidth(),
                                 (float) cell.getHeight() / (float) picture.getHeight());
    return picture.rescaled (std::max (1, juce::roundToInt ((float) picture.getWidth() * scale)),
                             std::max (1, juce::roundToInt ((float) picture.getHeight() * scale)),
                             juce::Graphics::highResamplingQuality);
}

static double getScaleOfScreen()
{
    const auto* display = juce::Desktop::getInstance().getDisplays().getPrimaryDisplay();
    return display != nullptr ? display->scale : 1.0;
}

class GlyphsTableComp::LoadGlyphsThread : public juce::Thread
{
public:
    LoadGlyphsThread (const QFontFace& shown, const std::vector<int>& all) : Thread ("LoadGlyphsThread"), face (shown), codes (all)
    {
        face.SetComposition (nullptr);    // the font's own pictures
        // Starts last, when all that run() uses has been set up.
        startThread();
    }

    // Asks the thread to end and waits without a time limit, because run() uses members that are
    // destroyed right after this.
    ~LoadGlyphsThread() override    { stopThread (-1); }

    void run() override
    {
        media::readersEndWhen = [this] { return threadShouldExit(); };
        const bool hasPictures = face.GetPreviewFileReader() != nullptr;
        const juce::Font font (face.getData().fullName, 1, juce::Font::bold);
        const auto look = face.GetLook();
        std::vector<bool> isTried (codes.size());

        // Each pass handles one code that has not been tried, and left counts those, so the inner
        // search always finds one. Without codes the loop is never entered, which keeps
        // codes.size() - 1 from wrapping round.
        for (size_t left = codes.size(); left > 0 && ! threadShouldExit(); --left)
        {
            // Starting anew from the view lets scrolling change the order. With five codes and the
            // view resting at 3 it is 3, 4, 0, 1, 2.
            auto next = std::min ((size_t) firstInView, codes.size() - 1);

            while (isTried[next])
                next = (next + 1) % codes.size();

            isTried[next] = true;
            const int code = codes[next];
            const auto picture = fitCell (hasPictures ? wholeGlyph (look->RenderCharacter ({ .character = code }))
                                                      : drawOutline (font, code), pixelsPerPoint);

            // The picture was made before locking, so painting waits only for the entry into the
            // map. An invalid picture is entered and counted too.
            const std::scoped_lock locked (mutex);
            pictures[code] = picture;
            ++numberMade;
        }
    }

    // An invalid image means that the picture is not ready or that there is none.
    Image find (int code) const
    {
        const std::scoped_lock locked (mutex);
        const auto found = pictures.find (code);
        return found != pictures.end() ? found->second : Image();
    }

    // The timer writes the first and reads the second, and the thread does the reverse.
    std::atomic<int> firstInView { 0 }, numberMade { 0 };
    int numberShown = 0;                          // message thread

private:
    // Read while the object is built, so run() need not ask the desktop from its own thread.
    const double pixelsPerPoint = getScaleOfScreen();
    QFontFace face;
    const std::vector<int> codes;
    mutable std::mutex mutex;                     // for the pictures
    std::map<int, Image> pictures;
};

GlyphsTableComp::GlyphsTableComp (const QFontFace& face)
{
    for (const auto& [code, character] : face.getData().characters)
        if (face.getData().find (code) != nullptr)
            codes.push_back (code);

    // Needs the complete list of codes, and must exist before the timer starts, whose callback
    // uses it unchecked.
    loader = std::make_unique<LoadGlyphsThread> (face, codes);
    list.setRowHeight (cellHeight);
    list.setOutlineThickness (1);
    list.getViewport()->setScrollBarThickness (scrollBarWidth);
    addAndMakeVisible (list);
    startTimer (30);
}

// Defined here because destroying the loader needs its complete class.
GlyphsTableComp::~GlyphsTableComp() = default;

Image GlyphsTableComp::getImageFor (int code) const    { return loader->find (code); }

// Rounds up: 10 codes in 4 columns take 3 rows. Without columns there are no rows, which also
// avoids dividing by zero.
int GlyphsTableComp::getNumRows()    { return columns < 1 ? 0 : std::max (1, ((int) codes.size() + columns - 1) / columns); }

void GlyphsTableComp::resized()
{
    list.setBounds (getLocalBounds().withTrimmedBottom (5));
    // Must be known before updateContent(), which asks for the number of rows.
    columns = std::max (0, (list.getWidth() - scrollBarWidth) / cellWidth);
    list.setColour (juce::ListBox::outlineColourId, SkinSelector::getSkinInstance().getOutlineBorderColour());
    list.updateContent();
    list.repaint();
}

void GlyphsTableComp::timerCallback()
{
    // The list gives -1 where there is no row, which becomes 0. Multiplied by the columns, the row
    // becomes the index of its first glyph.
    loader->firstInView = std::max (0, list.getRowContainingPosition (list.getWidth() / 2, 1)) * columns;

    // The timer ends at a tick that finds no new picture and the thread no longer running.
    if (const int made = loader->numberMade; std::exchange (loader->numberShown, made) != made)
        list.repaint();
    else if (! loader->isThreadRunning())
        stopTimer();
}

void GlyphsTableComp::paintListBoxItem (int row, juce::Graphics& g, int, int, bool isSelected)
{
    auto& skin = SkinSelector::getSkinInstance();

    for (int column = 0; column < columns; ++column)
    {
        const juce::Rectangle<int> cell (column * cellWidth, 0, cellWidth, cellHeight);
        const auto index = (size_t) (row * columns + column);
        g.setColour (juce::Colours::black);
        g.fillRect (cell);

        // In the last row the cells past the end stay black but still get a frame.
        if (index < codes.size())
            if (const auto picture = getImageFor (codes[index]); picture.isValid())
            {
                g.setOpacity (1);
                g.drawImage (picture, (pictureArea() + cell.getPosition()).toFloat(), juce::RectanglePlacement::centred);
            }

        // The list selects whole rows, so the column has to match as well.
        g.setColour (isSelected && column == selectedColumn ? skin.getBatchItemBorderSelectedColour() : skin.getSearchBorderColour());
        g.drawRect (cell);
    }
}

void GlyphsTableComp::listBoxItemClicked (int row, const juce::MouseEvent& event)
{
    const int column = event.x / cellWidth;
    const auto index = (size_t) (row * columns + column);

    // A negative x needs its own test, since the division would round it to column 0. Past the
    // last column the index would be that of a glyph in the next row.
    if (event.x < 0 || column >= columns || index >= codes.size())
        return;

    selectedColumn = column;
    list.repaint();
    juce::NullCheckedInvocation::invoke (onClicked, codes[index]);
}
