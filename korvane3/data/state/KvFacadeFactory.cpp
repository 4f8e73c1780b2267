/*
 * Builds the facades of the product lines on first demand and hands out plain pointers to them,
 * while the factory keeps ownership. Each query runs createFacades first, which turns the rows in
 * use into facades a single time, so rows set after that get none.
 */
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/ProductLine.h>

KvFacadeFactory* KvFacadeFactory::instance = nullptr;

void KvFacadeFactory::setLines (const std::vector<ProductLine>& rows)
{
    ProductLine::inUse().clear();

    // emplace keeps the first row of a type; a duplicate further down the list is ignored.
    for (const auto& row : rows)
        ProductLine::inUse().emplace (row.type, row);
}

KvFacadeFactory* KvFacadeFactory::getInstance()
{
    if (instance == nullptr)
        instance = new KvFacadeFactory();

    return instance;
}

void KvFacadeFactory::deleteInstance()     { delete instance; }
// The facades go first: one that calls getInstance while it is destroyed still gets this object,
// not a new one.
KvFacadeFactory::~KvFacadeFactory()        { facades.clear(); instance = nullptr; }

void KvFacadeFactory::createFacades()
{
    if (created)
        return;

    // Set before the loop, so a facade that asks the factory while it is being made doesn't start
    // the loop again. It finds only those stored so far.
    created = true;

    for (const auto& [type, line] : ProductLine::inUse())
        facades[type] = line.create (line);
}

KvFacade* KvFacadeFactory::getFacadeByType (ProductTypes type)
{
    createFacades();
    const auto found = facades.find (type);
    return found != facades.end() ? found->second.get() : nullptr;
}

std::map<ProductTypes, KvFacade*> KvFacadeFactory::getProductList()
{
    createFacades();
    std::map<ProductTypes, KvFacade*> list;

    for (const auto& [type, facade] : facades)
        list[type] = facade.get();

    return list;
}

void KvFacadeFactory::addAllProductSettings (std::vector<std::unique_ptr<ItemProductSettings>>& records)
{
    createFacades();

    for (const auto& [type, facade] : facades)
    {
        auto record = std::make_unique<ItemProductSettings>();
        record->productType = type;
        record->itemSettings = facade->getDefaultItemSettingsForUserPrefs();
        record->outputSettings = facade->getDefaultOutputSettingsForUserPrefs();
        record->additionalSettings = facade->getDefaultAdditionalSettingsForUserPrefs();

        // Without item settings the whole record is dropped, its output and additional settings
        // included.
        if (record->itemSettings != nullptr)
            records.push_back (std::move (record));
    }
}
