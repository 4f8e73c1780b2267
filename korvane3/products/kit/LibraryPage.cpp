/*
 * Puts the grid or list into the shared library browser, which the page then shows as their frame.
 */
#include <korvane3/products/kit/LibraryPage.h>
#include <korvane3/browser/library/LibraryBrowserController.h>

juce::Component& LibraryPage::frameItems (KvThumbnailViewport& grid, juce::Component& gridOrList)
{
    auto& browser = *K4BrowserController::GetInstance();
    browser.showItems (grid, gridOrList);
    return browser;
}
