#include <korvane3/catalog/packages/PackageSettings.h>
#include <korvane3/catalog/packages/PackageFiles.h>

using juce::File;
using juce::String;
using Record = TzSettingsProductData;

namespace
{
    struct Settings
    {
        explicit Settings (const File& file) : package (file), changed (file.getLastModificationTime())
        {
            if (QFFileReader reader; reader.LoadFile (file.getFullPathName()))
                all = Utilities::LoadProductDataFromSettingsXml (PackageFiles::readDocument (reader, "Settings.xml"), {});

            if (all)
                note (*all);
        }

        // The outer ones count first.
        void note (const Record& record)
        {
            byId.try_emplace (record.id.toUpperCase(), &record);

            for (const auto& child : record.children)
                note (child);
        }

        bool isOf (const File& file) const    { return package == file && changed == file.getLastModificationTime(); }

        const File package;
        const juce::Time changed;
        std::optional<Record> all;
        std::map<String, const Record*> byId;
    };
}

std::optional<Record> findPackageSettings (const File& package, const String& itemId)
{
    static std::mutex reading;
    static std::unique_ptr<Settings> last;
    const std::scoped_lock hold (reading);

    if (last == nullptr || ! last->isOf (package))
    {
        last = std::make_unique<Settings> (package);
        juce::MessageManager::callAsync ([]
        {
            const std::scoped_lock holdToo (reading);
            last.reset();
        });
    }

    if (! last->all)
        return {};

    const auto found = last->byId.find (itemId.toUpperCase());
    return found != last->byId.end() ? *found->second : Record();
}
