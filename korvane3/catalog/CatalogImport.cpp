/*
 * Parses the whole document into memory first and writes only then, in one transaction, so one
 * that can't be parsed never reaches the database.
 */
#include <korvane3/catalog/CatalogImport.h>
#include <korvane3/catalog/CatalogWriter.h>
#include <korvane3/catalog/FilterWriter.h>
#include <korvane3/catalog/XMLReader.h>
#include <kit/database/Databasefunc.h>
#include <markupscan/ForeignXml.h>

ProcedureStatus importCatalogDocument (const juce::File& file, const juce::File& filterFile, const std::function<void (double)>& progress)
{
    const auto document = xml::openForeign (file);
    XMLReader reader (document.get());

    if (const auto status = reader.StartParsing(); status != ProcedureStatus::Success)
        return status;

    const auto filters = filterFile.existsAsFile() ? xml::openForeign (filterFile) : nullptr;
    const auto filterTree = filters != nullptr ? filters->getDocumentElement() : nullptr;

    const auto isStored = Databasefunc::Instance()->inTransaction ([&]
    {
        FilterWriter filterWriter (reader.catalog);

        // These lines get their filters alone: no CatalogWriter runs for them.
        if (isTemplateLine (reader.catalog.product.type) && reader.catalog.product.type != kQuickdeck)
            return filterWriter.writeForTemplates();

        CatalogWriter writer (reader.catalog);
        // The order matters: the identifier and first item are asked for only once the writer has
        // succeeded.
        return writer.write (progress) && filterWriter.write (filterTree.get(), writer.getVolumeIdentifier(), writer.getFirstItem());
    });

    // A stored import is a success even if the thread was told to end meanwhile.
    return isStored ? ProcedureStatus::Success : juce::Thread::currentThreadShouldExit() ? ProcedureStatus::UserCanceld : ProcedureStatus::Failed;
}
