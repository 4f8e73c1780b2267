/*
 * Makes sources with ids of their own, copies their settings, and writes and reads them as XML.
 * One table ties types to tags for both directions, and two lists of names do the same for alpha
 * and fields. An id from a file is never taken over: a source that is read gets a new one, and the
 * project maps the old to the new. Matte sources are copied along with a source, but not written.
 */
#include <motionstage/scene/Source.h>
#include <mediagate/StoredTypeface.h>
#include <motionstage/maths/NumberText.h>

static int nextId()
{
    // Atomic, as sources are made on several threads. The first id is 1, which leaves 0 for "no
    // source" in projects.
    static std::atomic<int> last { 0 };
    return ++last;
}

Source::Source (SOURCE_TYPE t) : id (nextId())
{
    // The type is a member of the base, so it can't stand in the initialiser list.
    type = t;
}

// Takes a new id first, then the other's settings. The open media's size and the text pointers
// keep their defaults.
Source::Source (const Source& other) : Source (other.type)
{
    *this = other;
}

Source& Source::operator= (const Source& other)
{
    if (this == &other)
        return *this;

    // Put aside, because the next line overwrites both.
    const auto ownFile = file, ownProxy = proxyFile;
    // Assigns the base part alone, which is what keeps the id, the actual size and the text
    // pointers out of the copy.
    static_cast<SourceSettings&> (*this) = other;

    if (file == juce::File())
        file = ownFile;

    if (proxyFile == juce::File())
        proxyFile = ownProxy;

    // A copy with an id of its own, made in turn for matte sources of matte sources. The former
    // one is deleted.
    matteSource = other.matteSource == nullptr ? nullptr : std::make_unique<Source> (*other.matteSource);
    return *this;
}

//---- Files

namespace
{
    // Sound is missing, which is why GetXml() gives null for it.
    constexpr std::pair<SOURCE_TYPE, const char*> tags[]
    {
        { SOURCE_TYPE::movie, "VIDEO" }, { SOURCE_TYPE::image, "IMAGE" }, { SOURCE_TYPE::solid, "SOLID" },
        { SOURCE_TYPE::composition, "COMP" }, { SOURCE_TYPE::fontText, "TZFONT" }, { SOURCE_TYPE::glyphText, "TEXT" }
    };

    // The positions are the values of AlphaType, and below those of FieldOptions: writing uses the
    // value as index, reading turns the index back into the value.
    constexpr const char* alphaNames[] = { "", "ignore", "straight", "premultiplied" };
    constexpr const char* fieldNames[] = { "", "none", "upper", "lower" };

    // The position of a name in one of these lists, or `otherwise`.
    template <size_t size>
    int find (const char* const (&names)[size], const juce::String& name, int otherwise)
    {
        const auto found = std::find (std::begin (names), std::end (names), name);
        return found == std::end (names) ? otherwise : (int) (found - names);
    }
}

std::unique_ptr<juce::XmlElement> Source::GetXml() const
{
    const auto tag = std::find_if (std::begin (tags), std::end (tags), [this] (auto& t) { return t.first == type; });

    if (tag == std::end (tags))
        return nullptr;

    auto element = std::make_unique<juce::XmlElement> (tag->second);

    // Text alone stores its font, since its look doesn't come from a file.
    if (type == SOURCE_TYPE::glyphText)
    {
        element->setAttribute ("FontSize", NumberText::of (font.getHeight()));
        StoredTypeface::write (font, *element);
    }

    element->setAttribute ("sourceid", id);
    element->setAttribute ("sourceName", sourceName);
    element->setAttribute ("fileNameToAppend", fileNameToAppend);

    // A colour has no media, so path, alpha, fields and rate are left out.
    if (type == SOURCE_TYPE::solid)
        element->setAttribute ("color", NumberText::ofColour (solidColor));
    else
    {
        element->setAttribute ("path", file.getFullPathName());
        element->setAttribute ("alpha", alphaNames[alphaType]);
        element->setAttribute ("invertAlpha", invertAlpha ? "true" : "false");
        element->setAttribute ("premulColor", NumberText::ofColour (preMulColor));
        element->setAttribute ("fieldseparation", fieldNames[fielding]);
        element->setAttribute ("nativerate", NumberText::of (nativeFps));
        element->setAttribute ("loop", loop);
    }

    element->setAttribute ("width", width);
    element->setAttribute ("height", height);
    element->setAttribute ("duration", NumberText::of (duration));
    element->setAttribute ("fps", NumberText::of (fps));
    element->setAttribute ("pixelaspect", NumberText::of (aspectRatio));

    if (type != SOURCE_TYPE::solid)
        element->setAttribute ("sourceOption", sourceOption);

    return element;
}

std::unique_ptr<Source> Source::GetSource (const juce::XmlElement& element)
{
    const auto tag = std::find_if (std::begin (tags), std::end (tags), [&] (auto& t) { return element.hasTagName (t.second); });

    if (tag == std::end (tags))
        return nullptr;

    const auto type = tag->first;
    // Pictures and text are accepted without an id, these are not.
    const bool needsId = type == SOURCE_TYPE::movie || type == SOURCE_TYPE::solid || type == SOURCE_TYPE::composition;

    if (needsId && element.getIntAttribute ("sourceid", -1) == -1)
        return nullptr;

    auto source = std::make_unique<Source> (type);
    source->sourceName = element.getStringAttribute ("sourceName");
    source->fileNameToAppend = element.getStringAttribute ("fileNameToAppend");
    // -1 marks a missing value, which the check for colours below relies on.
    source->width = element.getIntAttribute ("width", -1);
    source->height = element.getIntAttribute ("height", -1);
    source->duration = NumberText::attribute (element, "duration", -1);
    source->fps = NumberText::attribute (element, "fps", -1);
    source->aspectRatio = NumberText::attribute (element, "pixelaspect", -1);
    // Missing, it reads as 0, not as the 2 of a new source, so a matte source would do nothing.
    source->sourceOption = element.getIntAttribute ("sourceOption");

    if (type == SOURCE_TYPE::solid)
    {
        const auto colour = element.getStringAttribute ("color");
        source->solidColor = NumberText::parseColour (colour);
        // A colour has no media to supply what is missing, so it needs all of these. The fps may
        // be absent.
        const bool isComplete = colour.isNotEmpty() && source->width != -1 && source->height != -1 && source->duration != -1
                             && source->aspectRatio != -1;
        return isComplete ? std::move (source) : nullptr;
    }

    const auto path = element.getStringAttribute ("path");

    // A path that isn't absolute leaves the source without a file, and a composition never gets
    // one.
    if (type != SOURCE_TYPE::composition && juce::File::isAbsolutePath (path))
        source->file = path;

    source->alphaType = (AlphaType) find (alphaNames, element.getStringAttribute ("alpha"), NoAlpha);
    source->invertAlpha = element.getBoolAttribute ("invertAlpha");
    source->preMulColor = NumberText::parseColour (element.getStringAttribute ("premulColor"));
    // Position 0 is raised to 1, "none", while "upper" stays 2.
    source->fielding = (FieldOptions) std::max (1, find (fieldNames, element.getStringAttribute ("fieldseparation"), NoField));
    source->nativeFps = NumberText::attribute (element, "nativerate", -1);
    source->loop = element.getIntAttribute ("loop");

    if (type == SOURCE_TYPE::glyphText)
    {
        // The height is kept usable: 0 becomes 1 and 20000 becomes 10000.
        source->font = juce::Font ((float) juce::jlimit (1.0, 10000.0, NumberText::attribute (element, "FontSize")));
        StoredTypeface::read (source->font, element);
    }

    return source;
}
