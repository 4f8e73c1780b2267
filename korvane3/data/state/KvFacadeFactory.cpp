#include <korvane3/data/state/KvFacadeFactory.h>

KvFacadeFactory* KvFacadeFactory::instance = nullptr;

static std::vector<ProductLine>& lines()
{
    static std::vector<ProductLine> rows;
    return rows;
}

void KvFacadeFactory::setLines (std::vector<ProductLine> rows)    { lines() = std::move (rows); }

KvFacadeFactory* KvFacadeFactory::getInstance()
{
    if (instance == nullptr)
        instance = new KvFacadeFactory();

    return instance;
}

void KvFacadeFactory::deleteInstance()     { delete instance; }
KvFacadeFactory::~KvFacadeFactory()        { facades.clear(); instance = nullptr; }

void KvFacadeFactory::createFacades()
{
    if (created)
        return;

    created = true;

    for (const auto& line : lines())
        facades[line.type] = line.create (line);
}

KvFacade* KvFacadeFactory::getFacadeByType (ProductTypes type)
{
    createFacades();
    const auto found = facades.find (type);
    return found != facades.end() ? found->second.get() : nullptr;
}

const ProductLine* KvFacadeFactory::getLine (ProductTypes type)
{
    const auto found = std::find_if (lines().begin(), lines().end(), [&] (const ProductLine& line) { return line.type == type; });
    return found != lines().end() ? &*found : nullptr;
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

        if (record->itemSettings != nullptr)
            records.push_back (std::move (record));
    }
}
