// An add-on package that is open for its install: a plug-in, or templates for host applications.
#pragma once

#include <korvane3/addons/PlugInXmlParser.h>
#include <korvane3/catalog/packages/PlugInManager.h>
#include <korvane3/data/queries/CatalogRecords.h>
#include <qffcodec/QFFileReader.h>
#include <toolkit/ForeignName.h>

struct AddOnPackage
{
    explicit AddOnPackage (const juce::File&);

    // False: it is damaged, or gives itself a name that is none.
    bool isSound = false;

    const juce::File file;
    const bool isCollection, isTemplate;           // a collection holds packages of templates
    const juce::String name;                       // the one that it was made with
    QFFileReader reader;
    std::unique_ptr<juce::XmlElement> about;       // its description; there when it is sound
    PlugInUIData wizard;                           // its own pages

    ProductDetail detail;                          // of templates
    ProductTypes line = kPlugIns;
    PlugInInfoDB::PlugInData record;               // of a plug-in

    // Of templates: packages beside it that say that they belong to its volume. Anybody's can, unless they are on its disc.
    std::vector<juce::File> findOtherParts() const;
    bool isOnItsDisc() const;
    bool takesOtherParts = true;

    juce::String getTitle() const;                 // of its wizard
    juce::String getStem() const                   { return name.upToLastOccurrenceOf (".", false, false); }
    ForeignName getFolderName() const;             // of templates: several packages of one volume share its folder
    juce::String readText (const juce::String& fileName, QFFContentType) const;
    juce::Image readPicture (const juce::String& fileName, QFFContentType) const;
};
