// The web links: addresses that the program opens or downloads from, by key; shop and web service are in platform/InstallationSettings.
// They are read once at start from a document, so that pages can move without a new release. Until then, or without it, they are empty.
#pragma once

#include <toolkit/toolkit.h>

// Each key once: the tag in the links document and the member that holds its text.
#define KORVANE_WEB_LINKS(LINK)                                                                                                            \
    /* previews that stream from the web, by line */                                                                                       \
    LINK (SwoopetsPreviewsURL) LINK (SwoopetsHDPreviewsURL) LINK (ClipvaultPreviewsURL) LINK (KTLPreviewsURL) LINK (IKFPreviewsURL)        \
    LINK (SnapreelPreviewsURL) LINK (CBKProPreviewsURL) LINK (CBKProNWX1PreviewsURL) LINK (CBKProNWX2PreviewsURL)                          \
    LINK (SlidewispsWithTrack1) LINK (SlidewispsWithTrack2) LINK (TickfallWebPreviewsURL) LINK (TFRevealersWebPreviewsURL)                 \
    LINK (TFWipesHDWebPreviewsURL) LINK (TFWipesSDWebPreviewsURL) LINK (MOODBENCHPreviewsURL) LINK (MOODBENCHQDPreviewsURL)                \
    LINK (MOODBENCHNWX1PreviewsURL) LINK (MOODBENCHNWX2PreviewsURL) LINK (LBKPreviewURL) LINK (CVTHDPreviewURL) LINK (ABKPreviewURL)       \
    LINK (ABKVectorURL)                                                                                                                    \
    /* multitrack songs, music tracks and sound effects */                                                                                 \
    LINK (LHMPreviewsURL) LINK (PHMPreviewsURL) LINK (TCPreviewsURL) LINK (LHMWebNamesURL) LINK (LHMAvailableLayeredPreviewsXmlUrl)        \
    LINK (PHMAvailableLayeredPreviewsXmlUrl) LINK (TCAvailableLayeredPreviewsXmlUrl) LINK (LHMLayeredWebPreviewsFileName)                  \
    LINK (PHMLayeredWebPreviewsFileName) LINK (TCLayeredWebPreviewsFileName) LINK (SVTPreviewsURL) LINK (NWXPreviewsXmlURL)                \
    /* layered images and their documents */                                                                                               \
    LINK (QuilloraPreviewsURL) LINK (CVNPreviewsURL) LINK (QuilloraQDFURL) LINK (IKFQDFURL) LINK (CBKProQDFPreviewsURL)                    \
    LINK (MOODBENCHQDFPreviewsURL) LINK (CVNQDFURL)                                                                                        \
    /* the maker's pages, updates and skins */                                                                                             \
    LINK (SubmitBugURL) LINK (FeatureRequestURL) LINK (KorvaneUpdatesURL) LINK (TpkXmlFileName) LINK (KorvaneSkinsURL)                     \
    LINK (TzDownloadContentURL) LINK (SmartUpdatesURL) LINK (PatchUpdatesXmlFileName) LINK (TPKUpdatesURL) LINK (TzTrainingURL)            \
    LINK (TzTrainingXmlFileName)                                                                                                           \
    /* the type lines */                                                                                                                   \
    LINK (TzFPreviewsURL) LINK (TzFPreviewsXMLFileName) LINK (TzFontManualURL) LINK (TzFontTrainingURL) LINK (TzFontVideoURL)              \
    LINK (TzFontLearnMoreURL) LINK (GBKLearnMoreURL)                                                                                       \
    /* stored, but read by nothing yet */                                                                                                  \
    LINK (CBKPreviewsURL) LINK (QuilloraPTHURL) LINK (SlidewispsNWXURL) LINK (SystemConfigURL) LINK (WebUpdatesXmlFileName)                \
    LINK (CBKProQDPreviewsURL) LINK (NewProductUpdatesURL) LINK (Product_specificPath)

class KvPathsManager : juce::DeletedAtShutdown
{
public:
    static KvPathsManager* getInstance();
    static void destroyInstance();

    void loadAllPathsFromXML();    // message thread, at start. From a server the links arrive later
    bool haveFailed() const;       // to arrive: the server was out of reach, or something on the way answered for it
    void waitForAllPaths();        // instead, in a program that has nothing to show before it knows them

    // The document that holds the links: Paths.xml in the main program's resources names its address, or a file beside
    // itself. Null when it can't be read, or anybody on its way could have written it. Waits for the server; helper programs do.
    static std::unique_ptr<juce::XmlElement> readLinksDocument();

   #define KORVANE_LINK_MEMBER(name) juce::String name;
    KORVANE_WEB_LINKS (KORVANE_LINK_MEMBER)
   #undef KORVANE_LINK_MEMBER

    juce::String getNWXPreviewsUrl (int index) const;    // previews of sound effects have several addresses

    juce::String GetTzFPreviewsXMLFileName() const    { return TzFPreviewsXMLFileName; }
    juce::String GetTrainingURL() const               { return TzFontTrainingURL; }
    juce::String GetSupportURL() const                { return TzFontVideoURL; }
    juce::String GetUserManualURL() const             { return TzFontManualURL; }
    juce::String GetLearnMoreURL() const              { return TzFontLearnMoreURL; }
    juce::String GetLearnMoreURLForGBK() const        { return GBKLearnMoreURL; }

private:
    KvPathsManager();
    ~KvPathsManager() override;

    void readLinksBelow (const juce::XmlElement&);
    void setWebLinksAttributes (const juce::XmlElement& link);

    struct ServersDocument;
    std::unique_ptr<ServersDocument> serversDocument;

    std::map<int, juce::String> NWXPreviewsURL;
    static KvPathsManager* instance;
};
