/*
 * Finds volumes of an SQLite catalogue in which nothing is placed, and placed contents without
 * product data, and can delete them with what belongs to them. scan() checks the file itself
 * first, then gathers the affected ids and the names to show for them; repair() takes those
 * findings and deletes in one transaction. All reading goes through query(), which remembers a
 * failure in hasFailed, so that an unanswered question never passes for a good result.
 */
#include <storevigil/CatalogIntegrity.h>
#include <kit/ProductNumbers.h>

namespace diagnostics
{
    // A package of templates has a volume and places nothing in it.
    static SqlStatement emptyVolumes()
    {
        static const std::vector<ProductTypes> templateLines { kQuickdeck, kQuickdeckAE, kQuickdeckMotion, kQuickdeckVegas,
                                                               kQuickdeckPremiere };

        // NOT IN is never true against a list that holds NULL, so the inner query leaves NULLs
        // out. For the same reason a volume without a product counts as product 0; otherwise its
        // row would drop out unseen.
        return SqlStatement ("SELECT volumeIdentifier FROM All_Products_Table WHERE volumeIdentifier NOT IN "
                             "(SELECT volumeIdentifier FROM Category_Info_Table WHERE volumeIdentifier IS NOT NULL) "
                             "AND IFNULL (productIdentifier, 0) NOT IN ").values (templateLines);
    }

    static SqlStatement emptyPlaces()
    {
        return "SELECT contentIdentifier, volumeIdentifier FROM Category_Info_Table WHERE contentIdentifier NOT IN "
               "(SELECT contentIdentifier FROM Products_Data_Table WHERE contentIdentifier IS NOT NULL)";
    }

    // The rows must have the content first and the volume second. Both go into sets, so repeated
    // ids do no harm.
    static void addPlaces (Findings& found, const RowSet& places)
    {
        for (const auto place : places)
        {
            found.affectedContentIds.emplace (place.value (0));
            found.affectedVolumeIds.emplace (place.value (1));
        }
    }

    RowSet CatalogIntegrity::query (const SqlStatement& statement)
    {
        // A closed database and a thread that was told to stop both count as failures. The flag
        // stays set through later queries that succeed.
        auto rows = database.isOpen() && ! juce::Thread::currentThreadShouldExit() ? database.query (statement) : RowSet::failure();
        hasFailed = hasFailed || rows.failed();
        return rows;
    }

    bool CatalogIntegrity::CheckForDatabaseIntegrity()
    {
        // A failed query may look empty as well, so the flag is read last, after both queries have
        // had their chance to set it.
        return query (emptyVolumes()).isEmpty() && query (emptyPlaces()).isEmpty() && ! hasFailed;
    }

    Findings CatalogIntegrity::scan()
    {
        Findings found;
        // SQLite answers with the single row "ok" when it finds no damage. This assignment also
        // clears a failure from before; repair() doesn't, so after a failed scan its closing check
        // fails and it rolls back.
        hasFailed = query ("PRAGMA quick_check").last().text (0) != "ok";

        // The check is false for orphans and for a failed query alike. The return below tells them
        // apart.
        if (! hasFailed && ! CheckForDatabaseIntegrity())
        {
            found.state = Findings::hasOrphans;
            DoCheckForCategoryInfoTable (found);
            GetVolumeDetailsOnVolumeIds (found);    // the products with empty volumes come first
            DoCheckForProductDataTable (found);
            GetVolumeDetailsOnVolumeIds (found);
        }

        // After a failure the ids gathered so far are thrown away, since a partial list must not
        // reach repair().
        return hasFailed ? Findings { Findings::damaged } : found;
    }

    // The items that an empty volume has keywords for may have been placed in another one, which is then wrong too.
    void CatalogIntegrity::DoCheckForCategoryInfoTable (Findings& found)
    {
        for (const auto volume : query (emptyVolumes()))
            found.affectedVolumeIds.emplace (volume.value (0));

        addPlaces (found, query (SqlStatement ("SELECT contentIdentifier, volumeIdentifier FROM Category_Info_Table WHERE volumeIdentifier "
                                               "IN (SELECT volumeIdentifier FROM Category_Info_Table WHERE contentIdentifier IN "
                                               "(SELECT contentIdentifier FROM Products_Data_Table WHERE itemIdentifier IN "
                                               "(SELECT itemIdentifier FROM Keywords_Info_Table WHERE volumeIdentifier IN (")
                                     .add (emptyVolumes()).text ("))) GROUP BY contentIdentifier)")));
    }

    void CatalogIntegrity::DoCheckForProductDataTable (Findings& found)
    {
        addPlaces (found, query (emptyPlaces()));

        // Runs after the empty places are added, and also covers the volumes found by
        // DoCheckForCategoryInfoTable. Since repair() removes whole volumes, everything placed in
        // them has to be listed. Only content ids are added here, so the set being walked doesn't
        // change.
        for (auto& volume : found.affectedVolumeIds)
            for (const auto place : query ({ "SELECT contentIdentifier FROM Category_Info_Table WHERE volumeIdentifier = ?", volume }))
                found.affectedContentIds.emplace (place.value (0));
    }

    void CatalogIntegrity::GetVolumeDetailsOnVolumeIds (Findings& found)
    {
        auto& products = found.volumeDetails;

        // The LEFT JOIN keeps volumes whose product has no row in the schema table.
        for (const auto volume : query ("SELECT volumeIdentifier, productDisplayName, volumeName FROM All_Products_Table "
                                        "LEFT JOIN Products_Schema_Table USING (productIdentifier) ORDER BY productIdentifier, "
                                        "volumeIdentifier"))
        {
            if (! found.affectedVolumeIds.contains (std::string (volume.value (0))))
                continue;

            // Products are told apart by display name: two with the same name share one entry.
            // That, and adding only new volume names, lets scan() call this twice without
            // repeating anything.
            const auto known = std::find_if (products.begin(), products.end(),
                                             [&] (auto& product) { return product.productName == volume.text (1); });
            (known != products.end()
                 ? *known : products.emplace_back (VolumeInfo { volume.text (1) })).volumeNames.addIfNotAlreadyThere (volume.text (2));
        }
    }

    bool CatalogIntegrity::DeleteUnWantedEntriesFromTable (const char* table, const char* column, const std::set<std::string>& ids)
    {
        // Stops at the first failure or when the thread is to end. An empty set gives true, so
        // having nothing to delete isn't an error.
        return std::all_of (ids.begin(), ids.end(), [&] (auto& id)
        {
            return ! juce::Thread::currentThreadShouldExit()
                && database.exec (SqlStatement ("DELETE FROM ").name (table).text (" WHERE ").name (column).text (" = ?", id));
        });
    }

    bool CatalogIntegrity::repair (const Findings& found)
    {
        const auto removeVolumes = [&] (const char* table)
        {
            return DeleteUnWantedEntriesFromTable (table, "volumeIdentifier", found.affectedVolumeIds);
        };

        // If BEGIN fails there is no transaction, and so nothing to roll back.
        if (! database.isOpen() || ! database.exec ("BEGIN"))
            return false;

        // The check runs inside the transaction and sees the deletions before they are final:
        // COMMIT is reached only when no orphans are left.
        if (removeVolumes ("Keywords_Info_Table")
             && DeleteUnWantedEntriesFromTable ("Products_Data_Table", "contentIdentifier", found.affectedContentIds)
             && removeVolumes ("All_Products_Table") && removeVolumes ("Category_Info_Table") && removeVolumes ("Preview_Disc_Info")
             && CheckForDatabaseIntegrity() && database.exec ("COMMIT"))
            return true;

        // Whichever step failed, a refused COMMIT or a stopped thread included, this takes back
        // all the deletions together.
        database.exec ("ROLLBACK");
        return false;
    }
}
