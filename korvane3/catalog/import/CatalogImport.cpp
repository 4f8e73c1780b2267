#include <korvane3/catalog/import/CatalogImport.h>
#include <korvane3/catalog/import/CatalogWriter.h>
#include <korvane3/catalog/import/FilterWriter.h>
#include <korvane3/catalog/import/XMLReader.h>
#include <kit/database/Databasefunc.h>
#include <markupscan/ForeignXml.h>

ProcedureStatus CatalogImport::read (const juce::File& file, const juce::File& filterFile)
{
    const auto text = xml::openForeign (file);
    XMLReader reader (text.get());
    const auto status = reader.StartParsing();

    if (status == ProcedureStatus::Success)
    {
        document = std::move (reader.catalog);
        const auto filterText = filterFile.existsAsFile() ? xml::openForeign (filterFile) : nullptr;
        filters = filterText != nullptr ? filterText->getDocumentElement() : nullptr;
    }

    return status;
}

void CatalogImport::keepFirstFolder()
{
    const auto& categories = document.categories;
    std::erase_if (document.items, [&] (auto& item) { return categories[item.category].parentId != categories.front().parentId; });
}

ProcedureStatus CatalogImport::store (const std::function<void (double)>& progress)
{
    const auto line = document.product.type;
    FilterWriter filterWriter (document);
    CatalogWriter writer (document);

    const auto isStored = Databasefunc::Instance()->inTransaction ([&]
    {
        return isTemplateLine (line) && line != kQuickdeck
                 ? filterWriter.writeForTemplates()
                 : writer.write (progress) && filterWriter.write (filters.get(), writer.getVolumeIdentifier(), writer.getFirstItem());
    });

    return isStored ? ProcedureStatus::Success : juce::Thread::currentThreadShouldExit() ? ProcedureStatus::UserCanceld : ProcedureStatus::Failed;
}

ProcedureStatus importCatalogDocument (const juce::File& document, const juce::File& filterDocument, const std::function<void (double)>& progress)
{
    CatalogImport volume;
    const auto status = volume.read (document, filterDocument);
    return status == ProcedureStatus::Success ? volume.store (progress) : status;
}
