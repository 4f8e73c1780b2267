/*
 * Builds the tree of sections, groups and product lines and works out which of its nodes are
 * shown, offered, open and selected. makeProductTabs makes the nodes from a table, each owned by
 * its parent; the other functions read and change the flags in those same nodes. Hiding and
 * offering only take visibility away, and among these functions only resetProductTabInfo gives it
 * back. Volumes hang in subItemTabs, apart from the childTabs that the table fills, and
 * getProductAbove relies on that to tell a product from what lies below it.
 */
#include <korvane3/browser/tree/ProductTabs.h>
#include <korvane3/data/queries/DiscQueries.h>
#include <korvane3/data/queries/DownloadQueries.h>
#include <korvane3/data/queries/OwnedVolumes.h>
#include <korvane3/data/queries/ProductQueries.h>
#include <korvane3/data/queries/VolumeQueries.h>
#include <korvane3/data/state/KvDataModel.h>
#include <korvane3/data/state/KvFacadeFactory.h>
#include <korvane3/data/state/KvStateManager.h>
#include <korvane3/data/state/ProductLine.h>
#include <korvane3/preferences/KvUserPreferences.h>
#include <kit/ProductNumbers.h>

using juce::String;
using juce::StringArray;

namespace
{
    constexpr int section = ProductTabInfo::section, group = ProductTabInfo::productGroup;

    struct Tab
    {
        int type;
        const char* name;
        const char* displayName = nullptr;    // none: the same
        std::vector<Tab> below {};
    };

    // Names of nodes are stored with the volumes that belong to them: that of type 8 ends in a blank.
    const std::vector<Tab> tabs
    {
        { section, "Animations", nullptr,
        {
            { group, "Swoopets", nullptr,
            {
                { kSwoopets,   "Swoopets", "Swoopets SD" },
                { kSwoopetsHD, "Swoopets HD" }
            } },
            { group, "Cutbench", nullptr,
            {
                { kCutbench,    "Cutbench ", "Cutbench Standard" },
                { kCutbenchPro, "Cutbench Pro" },
                { kCutbenchPro, "Cutbench Pro", "Cutbench Pro - Singles" },
                { kMoodbench,   "Moodbench" }
            } },
            { kCutbenchPro, "Cutbench Pro", "Cutbench" },
            { group, "Kinetiles", nullptr,
            {
                { kKinetiles,    "Kinetiles", "Kinetiles Standard" },
                { kKinetilesPro, "Kinetiles Pro" }
            } },
            { kSlidewisps, "Slidewisps" },
            { kSnapreel,   "Snapreel" },
            { kAnimbench,  "Animbench" }
        } },
        { section, "ProjectsAndTemplates", "Projects and Templates",
        {
            { group, "Quickdeck", nullptr,
            {
                { kQuickdeck,         "Quickdeck", "Projects and Templates" },
                { kQuickdeckAE,       "Quickdeck for AE", "After Effects Projects" },
                { kQuickdeckMotion,   "Quickdeck for Motion", "Apple Motion Projects" },
                { kQuickdeckVegas,    "Quickdeck for Sony Vegas Pro", "Sony Vegas Projects" },
                { kQuickdeckPremiere, "Quickdeck for Adobe Premiere Pro", "Adobe Premiere Pro Projects" }
            } }
        } },
        { section, "FilmAndVideoClips", "Film and Video Clips",
        {
            { kClipvault,   "Clipvault" },
            { kClipvaultHD, "Clipvault HD" },
            { kLayerbench,  "Layerbench" },
            { kUmbralets,   "Umbralets" }
        } },
        { section, "MusicAndSound_Effects", "Music and Sound Effects",
        {
            { kNoisewell, "Noisewell" },
            { kTunecrate, "Tunecrate" },
            { group, "Layerhum", nullptr,
            {
                { kLayerhum, "Layerhum", "Layerhum Standard" },
                { kPsalmhum, "Psalmhum" }
            } },
            { kStrumvault, "Strumvault" },
            { kTunecrate,  "Venomhum" }
        } },
        { section, "StillGraphics", "Photos and Still Graphics",
        {
            { kQuillora,            "Quillora" },
            { kChapelvine,          "Chapelvine" },
            { kInkforms,            "Inkforms", "IKF" },
            { kCutoutia,            "Cutoutia" },
            { kShapebench,          "Shapebench" },
            { kTextures,            "Textures" },
            { kGrainbench,          "Grainbench" },
            { kQuilloraCollections, "Quillora Collections" }
        } },
        { section, "Fonts", nullptr, { { kTzFonts, "Tz Fonts", "TzFonts" } } },
        { section, "Others", nullptr,
        {
            { kTzDownloads, "TzDownloads" },
            { kTzTraining,  "TzTraining" },
            { kPlugIns,     "PlugIns" }
        } }
    };

    bool isGroup (const ProductTabInfo& node)
    {
        // Type 0 counts as a group too, so such a node is walked through and not looked up as a
        // line.
        return node.productType == 0 || node.productType == group || node.productType == section;
    }

    void add (const std::vector<Tab>& rows, ProductTabInfo& parent)
    {
        for (const auto& row : rows)
        {
            auto& node = *parent.childTabs.emplace_back (std::make_unique<ProductTabInfo> (&parent));
            node.productType = row.type;
            node.productName = row.name;
            node.displayName = row.displayName != nullptr ? row.displayName : row.name;
            node.minShyFlag = ! isGroup (node) && row.type != kSlidewisps;
            add (row.below, node);
        }
    }
}

// Lines that aren't in the table come last in the section that they name.
static void addFurtherLines (ProductTabInfo& root)
{
    // The section is matched by its stored name, StillGraphics for instance, not by the one
    // displayed. A line without a section, or with one that no child of the root bears, is left
    // out.
    for (const auto& line : ProductLine::all())
        for (auto& child : root.childTabs)
            if (line.browse.section != nullptr && child->productName == line.browse.section)
                add ({ { line.type, line.name } }, *child);
}

std::unique_ptr<ProductTabInfo> makeProductTabs()
{
    auto root = std::make_unique<ProductTabInfo> (nullptr);
    root->productType = ProductTabInfo::root;
    add (tabs, *root);
    addFurtherLines (*root);
    return root;
}

std::vector<ProductTabInfo*> getNodesBelow (const ProductTabInfo& node)
{
    // Borrowed nodes come first, then the node's own children. The rows in subItemTabs aren't
    // among them, and the pointers hold only as long as the nodes do.
    auto nodes = node.shownTabs;

    for (auto& child : node.childTabs)
        nodes.push_back (child.get());

    return nodes;
}

//---- Which are shown

void Utilities::deselectProductTabInfo (ProductTabInfo& node)
{
    // Volumes are cleared as well as lines. The node passed in keeps its own flags.
    for (auto* list : { &node.childTabs, &node.subItemTabs })
    {
        for (auto& below : *list)
        {
            below->isSelected = below->isOpen = false;
            deselectProductTabInfo (*below);
        }
    }
}

void Utilities::resetProductTabInfo (ProductTabInfo& node)
{
    for (auto* child : getNodesBelow (node))
    {
        child->isVisible = true;

        if (isGroup (*child))
            resetProductTabInfo (*child);
    }
}

static bool hasVolumesInGroup (const ProductTabInfo& node, bool installed)
{
    // Three nodes of the table have the type kCutbenchPro and the same stored name, so the
    // displayed name alone tells which group of volumes is theirs: whoever changes it in the table
    // has to change it here too.
    const int volumes = node.displayName == "Cutbench Pro - Singles" ? 2 : node.displayName == "Cutbench" ? 8 : 1;
    return KorvaneDB::GetNumOfProductsOnProductGroupId (volumes, (ProductTypes) node.productType, installed) > 0;
}

// Several nodes share a type: the first tells by its group of volumes, the others by the name that the volume was sold under.
static bool isInstalledOf (const ProductTabInfo& node, const String& product)
{
    const auto type = (ProductTypes) node.productType;

    if (type == kCutbenchPro)
        return hasVolumesInGroup (node, true);

    // Tunecrate and Venomhum, for instance, are one type and so one product: Venomhum stays only
    // if a volume is installed under that very name. Other types need no further look.
    return ! (type == kSlidewisps || type == kTunecrate) || KorvaneDB::IsVolInstalledForProd (product, node.productName);
}

void Utilities::modifyProductTabInfoForMyProduct (ProductTabInfo& node, const StringArray& ownedProducts)
{
    for (auto* child : getNodesBelow (node))
    {
        if (isGroup (*child))
        {
            // What lies inside goes first, since a group is hidden when nothing in it is left
            // visible; one without nodes is hidden too.
            modifyProductTabInfoForMyProduct (*child, ownedProducts);
            const auto below = getNodesBelow (*child);

            if (std::none_of (below.begin(), below.end(), [] (auto* n) { return n->isVisible; }))
                child->isVisible = child->isSelected = false;

            continue;
        }

        const auto product = ProductNames::getProductNameOnProductType ((ProductTypes) child->productType);

        // Training is hidden even though its name is always on the list. Nodes are only ever
        // hidden here, which is why the caller resets them first.
        if (child->productType == kTzTraining || ! ownedProducts.contains (product) || ! isInstalledOf (*child, product))
            child->isVisible = false;
    }
}

static StringArray getMyProductNames()
{
    StringArray names;

    for (const auto& volume : MyProductsDB::getMyProducts())
    {
        if (volume.isDownloaded)    // a disc of another line may have told of a volume of that name
            names.addIfNotAlreadyThere (volume.productName);

        // A download can bring two names, its own and that of the catalogued volume. If the
        // catalog knows no product, the volume adds nothing more.
        auto [product, previewDisc] = KorvaneDB::getProdDetailOnVolume (volume.volumeName, volume.version);

        if (product.isEmpty())
            continue;

        // A volume of Moodbench with group 8 counts as Cutbench Pro instead; otherwise it counts
        // for Moodbench and also for the other products it belongs to. A disc with several lines
        // adds Moodbench in either case, further down.
        if (product.equalsIgnoreCase ("Moodbench"))
        {
            juce::StringPairArray attributes;
            attributes.set ("ProductGroupId", {});
            KorvaneDB::GetVolumeAttributes (previewDisc, attributes);

            if (attributes["ProductGroupId"] == "8")
                product = "Cutbench Pro";
            else
                for (const auto& other : KorvaneDB::CheckIfItBelongsToOtherProducts (previewDisc))
                    names.addIfNotAlreadyThere (other);
        }

        names.addIfNotAlreadyThere (product);

        if (KorvaneDB::IsMultiProductLineVolume (previewDisc))
            names.addIfNotAlreadyThere ("Moodbench");
    }

    names.addArray ({ "TzDownloads", "TzTraining", "PlugIns" });
    return names;
}

void Utilities::showOnlyMyProducts (ProductTabInfo& node)
{
    resetProductTabInfo (node);
    modifyProductTabInfoForMyProduct (node, getMyProductNames());
}

static bool isLineOffered (ProductTabInfo& node)
{
    const auto type = (ProductTypes) node.productType;
    auto* facade = KvFacadeFactory::getInstance()->getFacadeByType (type);

    if (facade == nullptr)
        return false;

    if (type == kCutbenchPro && ! hasVolumesInGroup (node, false))    // its nodes look alike
        return false;

    // The line being installed is offered even if it is hidden, and its flag is left alone.
    if (type == KvStateManager::getInstance()->getInstallProductType())
        return true;

    // The result is kept in the node, so a line once hidden stays so until a reset. The catalog is
    // asked last, only if neither the kind nor the facade settles it.
    node.isVisible = node.isVisible
                     && (kindOf (type) == ItemKind::project || facade->isAlwaysVisibleInTreeView()
                         || KorvaneDB::getProductStateOnProductCategory (ProductNames::getProductNameOnProductType (type))
                                == kSomethingInstalled);
    return node.isVisible;
}

std::vector<ProductTabInfo*> Utilities::getOfferedNodes (ProductTabInfo& parent)
{
    std::vector<ProductTabInfo*> offered;

    for (auto* node : getNodesBelow (parent))
    {
        if (node->productType == group)
        {
            const auto lines = getOfferedNodes (*node);

            // A group of one is replaced by its line: if Kinetiles Pro alone is offered, it stands
            // directly in the section. A group of none is dropped.
            if (! lines.empty())
                offered.push_back (lines.size() > 1 ? node : lines.front());
        }
        else if (node->productType == section)
        {
            // Empty ones tell what else there is, unless the user asked for his own products only.
            if (node->isVisible && (KvUserPreferences::getInstance()->general().showAllProducts || ! getOfferedNodes (*node).empty()))
                offered.push_back (node);
        }
        else if (isLineOffered (*node))
        {
            offered.push_back (node);
        }
    }

    return offered;
}

//---- Without sections

ProductTabInfo& Utilities::getFlatProductTabs (ProductTabInfo& categorised)
{
    // The data model's root is emptied and filled again on every call. Its nodes are borrowed from
    // the categorised tree, which still owns them and has to outlive this list; their parents are
    // still the sections.
    auto& flat = *KvDataModel::getInstance()->GetCategorizeOffRootInfo();
    flat.productType = 16;
    flat.shownTabs.clear();

    for (auto& child : categorised.childTabs)
        if (child->productType == section)
            for (auto& line : child->childTabs)
                flat.shownTabs.push_back (line.get());

    return flat;
}

// Of these, shy mode shows the whole line also when one of its volumes is selected.
static const std::vector<int> linesKeptWhole
{
    kNoisewell, kStrumvault, kSlidewisps, kCutbench, kClipvault, kKinetilesPro, kSnapreel, kCutbenchPro, kMyLists, kMoodbench, kTzTraining,
    kChapelvine, kGrainbench, kMattehall, kTunecrate, kShapebench, kTextures, kQuilloraCollections, kPlugIns, kUmbralets
};

ProductTabInfo* Utilities::getBranchForShyMode (ProductTabInfo* selected)
{
    if (selected == nullptr || selected->parent == nullptr || ! getNodesBelow (*selected).empty() || ! selected->subItemTabs.empty())
        return selected;

    // A product is known by its place, directly below the root, a section or a group; a volume has
    // its line as its parent.
    const bool isProduct = selected->productType == section || isGroup (*selected->parent)
                        || selected->parent->productType == ProductTabInfo::root;
    // Looked up by the row's own type: a row of Snapreel with nothing below it gives way to the
    // one above it, while one of Swoopets stands for itself.
    const bool isKeptWhole = std::find (linesKeptWhole.begin(), linesKeptWhole.end(), selected->productType) != linesKeptWhole.end();
    return isProduct || ! isKeptWhole ? selected : selected->parent;
}

ProductTabInfo* Utilities::getProductAbove (ProductTabInfo* node)
{
    const auto isBelowProduct = [&]
    {
        const auto& rows = node->parent->subItemTabs;
        return std::any_of (rows.begin(), rows.end(), [&] (auto& row) { return row.get() == node; });
    };

    // Climbs while the node is among its parent's subItemTabs, so from a volume to its line. Both
    // null tests must come before the call, which goes through node->parent.
    while (node != nullptr && node->parent != nullptr && isBelowProduct())
        node = node->parent;

    return node == nullptr || node->parent == nullptr || node->productType == section ? nullptr : node;
}

//---- What is open and selected

bool Utilities::openPathToSelection (ProductTabInfo& node)
{
    // Every branch is looked through, even after a find, so that each way to a selection is
    // opened; the last one found counts for the sections below.
    ProductTabInfo* way = nullptr;

    for (auto* list : { &node.childTabs, &node.subItemTabs })
        for (auto& below : *list)
            if (openPathToSelection (*below))
                way = below.get();

    // Nothing is selected deeper down: the node itself isn't opened, but its own selection opens
    // those above it.
    if (way == nullptr)
        return node.isSelected;

    // One section at a time is open.
    if (way->productType == section)
        for (auto& other : node.childTabs)
            other->isOpen = other->isOpen && other.get() == way;

    return node.isOpen = true;
}

bool Utilities::selectInstalledProduct (ProductTabInfo& node)
{
    const auto& state = *KvStateManager::getInstance();

    if (isGroup (node) || node.productType == ProductTabInfo::root)
    {
        // The first match in the order of the children ends the search, and the nodes above it
        // open on the way back. Selections elsewhere in the tree are left as they are.
        for (auto& child : node.childTabs)
            if (selectInstalledProduct (*child))
                return node.isOpen = true;

        return false;
    }

    const auto& name = state.getSelectedProductDisplayName();
    // For these types the displayed name decides, whatever its case: cutbench passes over Cutbench
    // Pro and its Singles and finds the line displayed as Cutbench. With no name the first node of
    // the type is taken.
    const bool sharesType = node.productType == kCutbenchPro || node.productType == kTunecrate || node.productType == kSlidewisps;

    if (node.productType != state.getInstallProductType()
         || (sharesType && name.isNotEmpty() && ! name.equalsIgnoreCase (node.displayName)))
        return false;

    // The selection starts at the line and moves to the volume of the stored name; if none
    // matches, it stays at the line.
    node.isOpen = node.isSelected = true;

    for (auto& volume : node.subItemTabs)
    {
        volume->isOpen = volume->isSelected = volume->productName == state.getSelectedProductItem();

        if (volume->isSelected)
            node.isSelected = false;
    }

    return true;
}
