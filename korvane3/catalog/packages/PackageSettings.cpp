/*
 * Reads the settings document of a package into a tree of records, and finds one by its id,
 * whatever the case of its letters. An index of pointers leads into that tree, so both live and go
 * together. The last result is shared between threads as one constant object: a thread that holds
 * it can finish while another puts a newer one in its place.
 */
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
        // Taken before the document is read, so a package that is replaced meanwhile no longer
        // fits in isOf().
        const juce::Time changed;
        std::optional<Record> all;
        std::map<String, const Record*> byId;
    };
}

std::optional<Record> findPackageSettings (const File& package, const String& itemId)
{
    static std::atomic<std::shared_ptr<const Settings>> last;    // no lock: the window would wait for a package of another thread's
    auto settings = last.load();

    if (settings == nullptr || ! settings->isOf (package))
    {
        last = settings = std::make_shared<const Settings> (package);
        juce::MessageManager::callAsync ([] { last.store (nullptr); });
    }

    if (! settings->all)
        return {};

    const auto found = settings->byId.find (itemId.toUpperCase());
    // A copy, as the record goes with its settings.
    return found != settings->byId.end() ? *found->second : Record();
}
