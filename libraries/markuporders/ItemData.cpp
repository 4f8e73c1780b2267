/*
 * Ties attribute names to the fields of ItemData through one table, so that reading, writing and
 * filtering agree on names and types. setAttribute turns text into the field's type, getAttribute
 * turns it back, and isDroppedBy builds on both.
 */
#include <markuporders/ItemData.h>
#include <markuporders/VersionOrder.h>
#include <variant>

using juce::String;

namespace
{
    struct Attribute
    {
        const char* name;
        std::variant<String ItemData::*, int ItemData::*, juce::int64 ItemData::*> field;
        // False for attributes that isDroppedBy must not compare: a filter that names one drops
        // nothing.
        bool filters = true;
    };

    const Attribute attributes[] =
    {
        { KdisplayName, &ItemData::displayName },   { Kname, &ItemData::name },                 { KbaseVersion, &ItemData::baseVersion },
        { Kversion, &ItemData::version },           { Kurl, &ItemData::url },                   { KsrcLocation, &ItemData::srcLocation },
        { KdestLocation, &ItemData::destLocation }, { Ksize, &ItemData::size },                 { Koperation, &ItemData::operation },
        { KosType, &ItemData::osType },             { KitemType, &ItemData::itemType },         { Ktype, &ItemData::type },
        { Karg, &ItemData::arg },                   { KFromFolder, &ItemData::fromFolder, false },
        { KTOFolder, &ItemData::toFolder, false },  { KGroupId, &ItemData::iGroupId, false },
        { KUpdatesLink, &ItemData::strUpdatesLink, false },     { Kdigest, &ItemData::digest, false }
    };

    const Attribute* find (const String& name)
    {
        const auto* found = std::find_if (std::begin (attributes), std::end (attributes),
                                          [&] (auto& a) { return name.equalsIgnoreCase (a.name); });
        return found != std::end (attributes) ? found : nullptr;
    }

    void read (String& field, const String& text)         { field = text; }
    // Text without a leading number becomes 0.
    void read (int& field, const String& text)            { field = text.getIntValue(); }
    void read (juce::int64& field, const String& text)    { field = text.getLargeIntValue(); }
}

void ItemData::setAttribute (const String& attribute, const String& value)
{
    if (auto* known = find (attribute))
        std::visit ([&] (auto field) { read (this->*field, value); }, known->field);
}

String ItemData::getAttribute (const String& attribute) const
{
    auto* known = find (attribute);
    return known != nullptr ? std::visit ([this] (auto field) { return String (this->*field); }, known->field) : String();
}

bool ItemData::isDroppedBy (const String& filter, const String& value) const
{
    // An item goes when the installed version orders before its baseVersion; an equal one keeps
    // it.
    if (filter.equalsIgnoreCase (KbaseVersion))    // the value is the installed version
        return VersionOrder (value) < VersionOrder (baseVersion);

    // The value passes through the field's type first, so osType "07" matches 7. An item that
    // lacks the attribute takes part with its default: osType "0" drops those that name none. An
    // unknown filter drops nothing.
    ItemData unwanted;
    unwanted.setAttribute (filter, value);
    auto* known = find (filter);
    return known != nullptr && known->filters && getAttribute (filter).equalsIgnoreCase (unwanted.getAttribute (filter));
}

int ItemData::countOperations() const
{
    // The 1 is the item itself: two sub-items, one of them with a sub-item of its own, make 4.
    return std::accumulate (_subItems.begin(), _subItems.end(), 1, [] (int sum, auto& item) { return sum + item.countOperations(); });
}
