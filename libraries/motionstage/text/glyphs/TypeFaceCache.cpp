#include <motionstage/text/glyphs/TypeFaceCache.h>

template <typename Font>
static std::shared_ptr<QFontFace> find (juce::int64 hash, const Font& font, std::shared_ptr<const QFontData> (*load) (const Font&))
{
    static std::mutex mutex;
    static std::map<juce::int64, std::weak_ptr<QFontFace>> faces;       // by the kind of font, as this is a template

    {
        const std::scoped_lock lock (mutex);

        if (auto known = faces[hash].lock())
            return known;
    }

    // Two threads may read the same font. The first one's is kept.
    auto data = load (font);

    if (data == nullptr)
        return nullptr;

    auto loaded = std::make_shared<QFontFace> (std::move (data));
    const std::scoped_lock lock (mutex);

    if (auto known = faces[hash].lock())
        return known;

    std::erase_if (faces, [] (auto& entry) { return entry.second.expired(); });
    faces[hash] = loaded;
    return loaded;
}

std::shared_ptr<QFontFace> TypeFaceCache::GetFromFile (const juce::File& file)
{
    return find (QFontData::hashOf (file), file, QFontData::fromFile);
}

std::shared_ptr<QFontFace> TypeFaceCache::GetFromFont (const juce::Font& font)
{
    return find (QFontData::hashOf (font), font, QFontData::fromFont);
}
