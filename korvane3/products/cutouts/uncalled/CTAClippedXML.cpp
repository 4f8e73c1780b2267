/*
 * Keeps one place for each item in an XML tree in memory and writes the whole tree to its file
 * after each change. makeChild decides how an item is named in the tree, and findChild relies on
 * the same rule, so reading, replacing and removing meet the same element.
 */
#include <korvane3/products/cutouts/uncalled/CTAClippedXML.h>
#include <korvane3/browser/library/LibraryBrowserController.h>
#include <kit/ProgramFolders.h>
#include <markupscan/ForeignXml.h>
#include <platform/DamagedFile.h>

using juce::String;

CTAClippedXML& CTAClippedXML::GetInstance()
{
    static CTAClippedXML instance { Utilities::getGDApplicationSupportLocation().getChildFile ("CTAClipped.xml") };
    return instance;
}

CTAClippedXML::CTAClippedXML (const juce::File& f) : file (f), root (xml::parseForeign (f))
{
    // From here on root is never null, which the other methods count on.
    if (root != nullptr)
        return;

    root = std::make_unique<juce::XmlElement> ("CTAClipped");

    // The file is there but could not be read. It is set aside now, because the next SaveXML
    // writes to the same path.
    if (file.existsAsFile())
        desktop::setAside (file);
}

// An element is called as its item; where no element can be called so, it says the id.
static std::unique_ptr<juce::XmlElement> makeChild (const String& itemId)
{
    // An id such as AB12 becomes the name of the element. 4711 cannot, as a name must not start
    // with a digit, so it gives an element named Item with the ID 4711.
    if (juce::XmlElement::isValidXmlName (itemId))
        return std::make_unique<juce::XmlElement> (itemId);

    auto child = std::make_unique<juce::XmlElement> ("Item");
    child->setAttribute ("ID", itemId);
    return child;
}

juce::XmlElement* CTAClippedXML::findChild (const String& itemId) const
{
    // Builds a sample and compares name and ID with it. Elements named after their item have no ID
    // on either side, and two empty texts are equal.
    const auto like = makeChild (itemId);

    for (auto* child : root->getChildWithTagNameIterator (like->getTagName()))
        if (child->getStringAttribute ("ID") == like->getStringAttribute ("ID"))
            return child;

    return nullptr;
}

std::optional<CTAClippedXML::Place> CTAClippedXML::FindElement (const String& itemId) const
{
    const auto* child = findChild (itemId);

    // All three numbers must be there; an incomplete element counts as none.
    for (const auto* name : { "NewX", "NewY", "ScaleValue" })
        if (child == nullptr || ! child->hasAttribute (name))
            return {};

    return Place { child->getDoubleAttribute ("NewX"), child->getDoubleAttribute ("NewY"), child->getDoubleAttribute ("ScaleValue") };
}

void CTAClippedXML::AddElement (const String& itemId, const Place& place)
{
    auto child = makeChild (itemId);
    // Nine significant digits: 245.5 is written as it is, a third as 0.333333333.
    child->setAttribute ("NewX", String::formatted ("%.9g", place.x));
    child->setAttribute ("NewY", String::formatted ("%.9g", place.y));
    child->setAttribute ("ScaleValue", String::formatted ("%.9g", place.scale));

    // The tree takes over the new element in both cases; replacing also deletes the old one.
    if (auto* before = findChild (itemId))
        root->replaceChildElement (before, child.release());
    else
        root->addChildElement (child.release());

    SaveXML();
}

void CTAClippedXML::RemoveElement (const String& itemId)
{
    if (auto* child = findChild (itemId))
    {
        root->removeChildElement (child, true);
        SaveXML();
    }
}

void CTAClippedXML::SaveXML() const
{
    file.getParentDirectory().createDirectory();

    // A failed write is only logged. The change stays in memory and goes out with the next save.
    if (! root->writeTo (file))
        juce::Logger::writeToLog (file.getFullPathName() + " could not be written.");

    K4BrowserController::GetInstance()->repaint();
}
