/*
 * Joins the unchanging data of a font with the look it is rendered in and the container of its
 * drafts. A look isn't edited in place: each setter copies the present settings, changes the copy
 * and puts a new look in its stead. Renders that hold the old one can go on with it. The mutex
 * guards the two pointers, not what they point to.
 */
#include <motionstage/text/glyphs/GlyphLook.h>

QFontFace::QFontFace (std::shared_ptr<const QFontData> d) : data (std::move (d)),
    drafts (std::make_shared<ContainerPictures> (juce::String()))
{
    GlyphSettings settings;
    settings.font = data;
    settings.pictures = drafts;
    look = std::make_shared<GlyphLook> (settings);
}

// Look and drafts are fetched through the getters, which lock the other face's mutex. Both faces
// share them until one is changed.
QFontFace::QFontFace (const QFontFace& other) : data (other.data), look (other.GetLook()), drafts (other.GetDrafts()) {}

bool QFontFace::operator== (const QFontFace& other) const
{
    // Compares the font alone; faces with different looks can be equal.
    return data == other.data
        || (data->hashCode == other.data->hashCode && data->fullName == other.data->fullName && data->version == other.data->version
            && data->unitsPerEm == other.data->unitsPerEm && data->ascent == other.data->ascent && data->descent == other.data->descent);
}

const QCharacter* QFontFace::GetGlyphFor (juce::juce_wchar code) const
{
    return data->find ((int) code);
}

juce::String QFontFace::GetAllValidCharacters() const
{
    juce::String text;

    for (auto& [code, character] : data->characters)
        if (data->find (code) != nullptr)
            text += (juce::juce_wchar) code;

    return text + " \n";
}

juce::String QFontFace::findLacking (const juce::String& text) const
{
    static const juce::String blanks (" \r\n");
    std::set<juce::juce_wchar> asked;    // what is said of them grows with the letters, not with the text
    juce::String lacking;

    // Each lacking character is named once, in order of first appearance: if X is lacking, "aXbX"
    // gives "X".
    for (auto code : text)
        if (asked.insert (code).second && ! blanks.containsChar (code) && GetGlyphFor (code) == nullptr)
            lacking += code;

    return lacking;
}

//---- Looks

std::shared_ptr<GlyphLook> QFontFace::GetLook() const
{
    // The returned copy keeps the look alive even if another thread replaces it right after.
    const std::scoped_lock lock (mutex);
    return look;
}

void QFontFace::change (const std::function<void (GlyphSettings&)>& edit)
{
    auto settings = GetLook()->settings;
    edit (settings);
    auto changed = std::make_shared<GlyphLook> (settings);

    const std::scoped_lock lock (mutex);
    // The old look leaves through the local pointer, which is declared before the lock and so
    // released after it.
    std::swap (look, changed);
}

void QFontFace::SetComposition (const Composition* composition)
{
    change ([=] (GlyphSettings& settings) { settings.SetComposition (composition); });
}

void QFontFace::SetLayerPreviewPath (const juce::String& path)
{
    // An unchanged path keeps the look, and with it the pictures already rendered for it.
    if (GetLook()->settings.pictures->getPath() != path)
        change ([=] (GlyphSettings& settings) { settings.pictures = std::make_shared<ContainerPictures> (path); });
}

void QFontFace::SetImageTypeToBeRendered (ImageTypeToRender type)
{
    constexpr int full = 3;
    const auto now = GetLook();

    // Source images go with full resolution. The second test catches a level that was lowered
    // while the type stayed the same.
    if (now->settings.imageType != type || (type == sourceImages && now->settings.renderResolution != full))
        change ([=] (GlyphSettings& settings)
        {
            settings.imageType = type;

            if (type == sourceImages)
                settings.renderResolution = full;
        });
}

void QFontFace::SetRenderResolution (int level)
{
    if (GetLook()->settings.renderResolution != level)
        change ([=] (GlyphSettings& settings) { settings.renderResolution = level; });
}

std::shared_ptr<const QFFileReader> QFontFace::GetPreviewFileReader() const
{
    return GetLook()->settings.pictures->getReader();
}

//---- Drafts

void QFontFace::SetDraftPreviewPath (const juce::String& path)
{
    if (GetDrafts()->getPath() == path)
        return;

    // Made before locking, so that GetDrafts() isn't held up by it.
    auto changed = std::make_shared<const ContainerPictures> (path);
    const std::scoped_lock lock (mutex);
    std::swap (drafts, changed);
}

std::shared_ptr<const ContainerPictures> QFontFace::GetDrafts() const
{
    const std::scoped_lock lock (mutex);
    return drafts;
}
