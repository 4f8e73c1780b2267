// One item of a script: an operation, where it works, and what lets a caller decide whether it is wanted.
#pragma once

#include <toolkit/toolkit.h>

// Scripts give the number. Any other one does nothing.
enum class FileOperations : int
{
    NoOperation, Copy, Move, Rename, Delete, Run, CreateFile, CreateFolder, ZipFile, Download, UnZipFile, UnzipSkin, DbAdd, RunXml
};

inline constexpr const char
    *KdisplayName = "displayName", *Kname = "name", *KbaseVersion = "baseVersion", *Kversion = "version", *Kurl = "url",
    *KsrcLocation = "srcLocation", *KdestLocation = "destLocation", *Ksize = "size", *Koperation = "operation", *KosType = "osType",
    *KitemType = "itemType", *Ktype = "type", *Karg = "arg", *KFromFolder = "fromFolder", *KTOFolder = "toFolder", *KGroupId = "groupId",
    *KUpdatesLink = "updatesLink", *Kdigest = "digest";

struct ItemData
{
    juce::String displayName, name, baseVersion, version;
    juce::String url, srcLocation, destLocation;      // numbers of the caller's addresses and folders
    juce::int64 size = -1;                            // of a download; -1: not given
    int operation = 0, osType = 0, itemType = 0, type = 0;
    juce::String arg, fromFolder, toFolder;
    int iGroupId = 0;
    juce::String strUpdatesLink;
    juce::String digest;                              // of a download, which is refused without one (desktop::digestOf)
    std::vector<ItemData> _subItems;
    juce::File script;                                // that holds it

    // By the attribute's name in any case. One of another name is ignored, and reads as empty.
    void setAttribute (const juce::String& attribute, const juce::String& value);
    juce::String getAttribute (const juce::String& attribute) const;

    bool is (FileOperations wanted) const    { return operation == (int) wanted; }
    bool launchesProgram() const             { return destLocation == "999"; }
    bool isDroppedBy (const juce::String& filter, const juce::String& value) const;
    int countOperations() const;                      // its own and those of all below it
};
