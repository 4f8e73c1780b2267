// Makes one facade for each product type at start-up and owns them until shutdown. Whoever asks earlier makes them too.
#pragma once

#include <korvane3/data/state/KvFacade.h>
#include <korvane3/data/state/ProductLine.h>

class KvFacadeFactory : public juce::DeletedAtShutdown
{
public:
    static KvFacadeFactory* getInstance();
    static void deleteInstance();
    ~KvFacadeFactory() override;

    // The lines that get a facade. main() sets them before anything asks.
    static void setLines (const std::vector<ProductLine>&);

    void createFacades();                                  // a second call changes nothing
    KvFacade* getFacadeByType (ProductTypes);              // null for a type without a line
    std::map<ProductTypes, KvFacade*> getProductList();

    // A record of factory defaults for each line that keeps defaults, by type.
    void addAllProductSettings (std::vector<std::unique_ptr<ItemProductSettings>>&);

private:
    KvFacadeFactory() = default;

    std::map<ProductTypes, std::unique_ptr<KvFacade>> facades;
    bool created = false;
    static KvFacadeFactory* instance;
};
