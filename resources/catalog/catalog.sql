-- The catalog that a new user starts with: its schema, then the product lines. The build makes Korvane.db of it.
--
-- Rules that the program's statements rely on:
--  1. A table marked POSITIONAL is filled by INSERTs that name no columns: its column count and order are fixed.
--  2. Every index covers one column. Rows of equal key then come back in insertion (rowid) order, which the rules
--     "last row wins", "first matching row" and "in table order" need. This holds for equality on one table only: a
--     join, an IN condition or DISTINCT returns the order of an index, so there the statement says ORDER BY.
--  3. Column types are chosen for the values that are bound: TEXT keeps a text exactly ("1.0" stays "1.0") and still
--     equals a bound number; INTEGER and REAL order and compare numerically whichever way the number was bound.
--  4. Table and column names are matched without regard to case. masterLableName and SubSudCatId are spelled so.
--  5. Item identifiers are given anew from the largest one left. Two triggers therefore remove with an item whatever
--     hangs on its identifier; without them the next item would inherit its filters and tracks.

PRAGMA encoding = 'UTF-8';
BEGIN;

-- Products, volumes, discs -------------------------------------------------------------------------------------------

-- One product line. field1..: the key name ("id", "name", "resx" ...) of that column of Products_Data_Table, for the
-- lines with one key layout; "content_index" is the last. productState 1: something of the line is installed.
CREATE TABLE Products_Schema_Table (
  productCategory TEXT NOT NULL, productDisplayName TEXT, productIdentifier INTEGER PRIMARY KEY,
  productState INTEGER NOT NULL DEFAULT 0, singleContent INTEGER NOT NULL DEFAULT 1,
  field1 TEXT, field2 TEXT, field3 TEXT, field4 TEXT, field5 TEXT, field6 TEXT, field7 TEXT, field8 TEXT, field9 TEXT, field10 TEXT,
  field11 TEXT, field12 TEXT, field13 TEXT, field14 TEXT, field15 TEXT, field16 TEXT, field17 TEXT, field18 TEXT, field19 TEXT, field20 TEXT,
  field21 TEXT, field22 TEXT, field23 TEXT, field24 TEXT, field25 TEXT, field26 TEXT, field27 TEXT, field28 TEXT, field29 TEXT, field30 TEXT,
  field31 TEXT, field32 TEXT, field33 TEXT, field34 TEXT, field35 TEXT, field36 TEXT, field37 TEXT, field38 TEXT, field39 TEXT, field40 TEXT
);

-- Key names of one category and volume type, for the lines whose keys depend on the category. One row per imported
-- category group; the first row of a product and category counts.
CREATE TABLE Product_Content_Key_Table (
  productIdentifier INTEGER, category_Id TEXT, volumeType TEXT,
  field1 TEXT, field2 TEXT, field3 TEXT, field4 TEXT, field5 TEXT, field6 TEXT, field7 TEXT, field8 TEXT, field9 TEXT, field10 TEXT,
  field11 TEXT, field12 TEXT, field13 TEXT, field14 TEXT, field15 TEXT, field16 TEXT, field17 TEXT, field18 TEXT, field19 TEXT, field20 TEXT,
  field21 TEXT, field22 TEXT, field23 TEXT, field24 TEXT, field25 TEXT, field26 TEXT, field27 TEXT, field28 TEXT, field29 TEXT, field30 TEXT,
  field31 TEXT, field32 TEXT, field33 TEXT, field34 TEXT, field35 TEXT, field36 TEXT, field37 TEXT, field38 TEXT, field39 TEXT, field40 TEXT
);
CREATE INDEX contentKeysByProduct ON Product_Content_Key_Table (productIdentifier);

-- One volume in one version. POSITIONAL (19). volumeIdentifier NULL on insert: the database assigns it, from 1000000001
-- on and never twice, because Item_Parent_Relation_Table holds volumes and items in one column.
-- option: 0 none, 1 previews on the local drive, 2 from the disc, 3 from the web. productInfo, the install state:
-- -2 removed in favour of a download, -1 superseded or withdrawn, 0 catalogued, 1 owned, 2 not owned but layer
-- previews present, 3 owned without them (2 and 3: layered-image lines). installedPreviewsType: InstallationType or
-- bit set of the installed previews. newProductName: "Venomhum", "Slidewisps Downloads" or empty.
CREATE TABLE All_Products_Table (
  productIdentifier INTEGER, volumeName TEXT, volumeDisplayName TEXT, version TEXT,
  volumeIdentifier INTEGER PRIMARY KEY AUTOINCREMENT, volumeNumber INTEGER, volumeType TEXT, renderPlatform TEXT,
  sourcealphatype TEXT, option INTEGER, catalogFolder TEXT, productInfo INTEGER, previewDiscId TEXT,
  reserved14 TEXT, installedPreviewsType INTEGER, totalPreviewSize REAL, totalSourceSize REAL,
  productGroupId INTEGER, newProductName TEXT
);
INSERT INTO sqlite_sequence (name, seq) VALUES ('All_Products_Table', 1000000000);
CREATE INDEX volumesByName ON All_Products_Table (volumeName);
CREATE INDEX volumesByPreviewDisc ON All_Products_Table (previewDiscId);
CREATE INDEX volumesByProduct ON All_Products_Table (productIdentifier);

-- One volume's preview disc on a master disc (a collection). POSITIONAL (5).
CREATE TABLE Master_disc_info (
  productIdentifier INTEGER, masterLableName TEXT, masterDiscId TEXT, previewDiscId TEXT, productGroupId INTEGER
);
CREATE INDEX masterDiscsByPreviewDisc ON Master_disc_info (previewDiscId);
CREATE INDEX masterDiscsByMaster ON Master_disc_info (masterDiscId);

-- One preview folder of a volume that has separate preview discs; sizes in megabytes.
CREATE TABLE Preview_Disc_Info (
  volumeIdentifier INTEGER, discId TEXT, number INTEGER, previewFolderId TEXT, previewSize REAL,
  makePreviews INTEGER, resX INTEGER, resY INTEGER
);
CREATE INDEX previewDiscsByVolume ON Preview_Disc_Info (volumeIdentifier);

-- A volume that may be applied to items of another volume (font line).
CREATE TABLE Related_Volumes (productName TEXT, volumeName TEXT, version TEXT, relatedVolume TEXT);
CREATE INDEX relatedVolumesByVolume ON Related_Volumes (volumeName);

-- The second identity, in the line "Moodbench", of a volume that belongs to two product lines. Own install state.
CREATE TABLE Multi_Product_Line_Volumes (
  previewDiscId TEXT PRIMARY KEY, volumeDisplayName TEXT, volumeNumber INTEGER, productInfo INTEGER DEFAULT 0,
  option INTEGER DEFAULT 0, catalogFolder TEXT
);

-- Notice shown for a volume that is not for sale.
CREATE TABLE Messages_Table (productName TEXT, volumeName TEXT, version TEXT, message TEXT);

-- Folder of the default catalog folder that moves with the installed previews.
CREATE TABLE Korvane_Cache_Table (folderName TEXT PRIMARY KEY);

-- Contents and items --------------------------------------------------------------------------------------------------

-- One group of items: a category (up to three levels) on one disc of one volume. POSITIONAL (29).
CREATE TABLE Category_Info_Table (
  contentIdentifier INTEGER, productIdentifier INTEGER, volumeIdentifier INTEGER,
  parentId TEXT, parentName TEXT, parentPeerId TEXT, peerSource TEXT, discId TEXT, discNumber INTEGER,
  category1_Id TEXT, category1_Name TEXT, category2_Id TEXT, category2_Name TEXT, category3_Id TEXT, category3_Name TEXT,
  reserved16 INTEGER, sourcefiletype TEXT, install_size_img INTEGER, install_size_img_mov INTEGER,
  layeredPreviews_install_size INTEGER, mergedPreviews_install_size INTEGER,
  preview_prefix TEXT, preview_suffix TEXT, preview_install_dir TEXT, preview_path_on_disc TEXT,
  peer_preview_path_on_disc TEXT, preview_thumbnail_suffix TEXT, previewDiscId TEXT, previewDiscNumber INTEGER
);
CREATE INDEX categoriesByContent ON Category_Info_Table (contentIdentifier);
CREATE INDEX categoriesByVolume ON Category_Info_Table (volumeIdentifier);
CREATE INDEX categoriesByDisc ON Category_Info_Table (discId);

-- One item. field1 is its content id; the other columns carry the line's keys in document order, then the content
-- index (its place in the thumbnail pack). Of the 40 columns the longest list so far takes 32.
CREATE TABLE Products_Data_Table (
  contentIdentifier INTEGER, itemIdentifier INTEGER,
  field1 TEXT, field2 TEXT, field3 TEXT, field4 TEXT, field5 TEXT, field6 TEXT, field7 TEXT, field8 TEXT, field9 TEXT, field10 TEXT,
  field11 TEXT, field12 TEXT, field13 TEXT, field14 TEXT, field15 TEXT, field16 TEXT, field17 TEXT, field18 TEXT, field19 TEXT, field20 TEXT,
  field21 TEXT, field22 TEXT, field23 TEXT, field24 TEXT, field25 TEXT, field26 TEXT, field27 TEXT, field28 TEXT, field29 TEXT, field30 TEXT,
  field31 TEXT, field32 TEXT, field33 TEXT, field34 TEXT, field35 TEXT, field36 TEXT, field37 TEXT, field38 TEXT, field39 TEXT, field40 TEXT
);
CREATE INDEX itemsByContent ON Products_Data_Table (contentIdentifier);
CREATE INDEX itemsByIdentifier ON Products_Data_Table (itemIdentifier);
CREATE INDEX itemsByContentId ON Products_Data_Table (field1);
CREATE INDEX itemsLikeContentId ON Products_Data_Table (field1 COLLATE NOCASE);  -- for a LIKE, once per imported sound

-- Keywords (comma-separated) and source size in megabytes of one item. POSITIONAL (7).
CREATE TABLE Keywords_Info_Table (
  productIdentifier INTEGER, volumeIdentifier INTEGER, contentId TEXT, keywords TEXT, userKeywords TEXT,
  itemIdentifier INTEGER, sourceFileSize REAL
);
CREATE INDEX keywordsByItem ON Keywords_Info_Table (itemIdentifier);
CREATE INDEX keywordsByVolume ON Keywords_Info_Table (volumeIdentifier);
CREATE INDEX keywordsByContentId ON Keywords_Info_Table (contentId);

-- One track of a multitrack song. trackNames and links are comma-separated.
CREATE TABLE Tracks_Info_Table (
  itemIdentifier INTEGER, id INTEGER DEFAULT -1, trackNames TEXT, defaultTrack TEXT, state INTEGER DEFAULT 1, links TEXT
);
CREATE INDEX tracksByItem ON Tracks_Info_Table (itemIdentifier);

-- Correction of a wrong sample rate or length in a sound or song file; contentId is the file name without extension.
CREATE TABLE ErrorAudio (contentId TEXT PRIMARY KEY, rate INTEGER, totalSamples INTEGER);

-- Parent and child ids of the font line's folder tree. POSITIONAL (2).
CREATE TABLE Folder_Contents (itemId TEXT, childItemId TEXT);
CREATE INDEX folderContentsByParent ON Folder_Contents (itemId);
CREATE INDEX folderContentsByChild ON Folder_Contents (childItemId);

-- Additional file of a font volume (itemId = volume name, with version) or font item (version NULL). version is REAL:
-- it is written as a number and looked up with a text ("1" must find 1.0). Where another volume of the user's has such an
-- item, too, itemId is that of the item, a line feed, and the volumeIdentifier; an empty fileName then says that it has none.
CREATE TABLE Additional_Contents (itemId TEXT, version REAL, fileName TEXT);
CREATE INDEX additionalContentsByItem ON Additional_Contents (itemId);

-- Vector artwork of an Animbench item.
CREATE TABLE Item_Vector_Map (itemIdentifier INTEGER, vectorId TEXT);
CREATE INDEX vectorsByItem ON Item_Vector_Map (itemIdentifier);

-- Folder tree of the Animbench volumes from number 2: parentId is a volumeIdentifier at the top, else an itemIdentifier.
CREATE TABLE Item_Parent_Relation_Table (parentId INTEGER, childId INTEGER, isFolder INTEGER);
CREATE INDEX itemRelationsByParent ON Item_Parent_Relation_Table (parentId);
CREATE INDEX itemRelationsByChild ON Item_Parent_Relation_Table (childId);

CREATE TRIGGER itemRemoved AFTER DELETE ON Products_Data_Table BEGIN
  DELETE FROM Keywords_Info_Table WHERE itemIdentifier = OLD.itemIdentifier;
  DELETE FROM Tracks_Info_Table WHERE itemIdentifier = OLD.itemIdentifier;
  DELETE FROM FilterItemMap WHERE itemIdentifier = OLD.itemIdentifier;
  DELETE FROM Item_Vector_Map WHERE itemIdentifier = OLD.itemIdentifier;
  DELETE FROM Item_Parent_Relation_Table WHERE parentId = OLD.itemIdentifier OR childId = OLD.itemIdentifier;
END;

-- Filters -------------------------------------------------------------------------------------------------------------

-- Plain filter name. POSITIONAL (2).
CREATE TABLE Filter (Id INTEGER PRIMARY KEY, Name TEXT);

-- Node of a product's category filter tree; a parent's row comes before its children's. volumeName: names joined by ", ".
CREATE TABLE ctaFilter (
  filterId INTEGER, parentId INTEGER, displayName TEXT, filterName TEXT, isUnique INTEGER, volumeName TEXT,
  productName TEXT
);
CREATE INDEX filterNodesByProduct ON ctaFilter (productName);

-- Filter carried by an item; FilterId is a Filter.Id or a ctaFilter.filterId, by product line. POSITIONAL (3).
CREATE TABLE FilterItemMap (itemIdentifier INTEGER, FilterId INTEGER, relevance INTEGER);
CREATE INDEX filterItemsByFilter ON FilterItemMap (FilterId);
CREATE INDEX filterItemsByItem ON FilterItemMap (itemIdentifier);

-- Filter that occurs in a volume. POSITIONAL (2).
CREATE TABLE VolumeFilters (VolumeIdentifier INTEGER, FilterId INTEGER);
CREATE INDEX volumeFiltersByVolume ON VolumeFilters (VolumeIdentifier);

-- Downloaded content -----------------------------------------------------------------------------------------------------

-- One item or folder of an installed package; itemIdentifier is its catalog number (0 for folders).
CREATE TABLE Tz_Download_Contents (
  itemIdentifier INTEGER, itemId TEXT, displayName TEXT, contentType TEXT, type1 TEXT, type2 TEXT, type3 TEXT,
  description TEXT, resolution TEXT, resx TEXT, resy TEXT, originalFPS TEXT, frames TEXT, duration TEXT, alphaType TEXT,
  thumbnail_image_name TEXT, preview_file_name TEXT, source_folder_path TEXT, qff_file_name TEXT, baseK3Version TEXT,
  isHavingAdditionalItems TEXT, isHavingTracks TEXT, isHavingChildItems TEXT, isInstalled TEXT, MID TEXT,
  Url1 TEXT, Url2 TEXT, prevSilenceOffset TEXT, VID TEXT, VDName TEXT, Version TEXT, VNum INTEGER,
  CatId TEXT, CatName TEXT, SubCatId TEXT, SubCatName TEXT, SubSudCatId TEXT, SubSubCatName TEXT, VType TEXT,
  PID INTEGER, audio_file1 TEXT, audio_file2 TEXT, full_screen_frame TEXT, SourceDiscId TEXT, SourceDiscNum TEXT,
  thirdPartyPlugInInfo TEXT, Priority TEXT,
  RES1 TEXT, RES2 TEXT, RES3 TEXT, RES4 TEXT, RES5 TEXT, RES6 TEXT, RES7 TEXT, RES8 TEXT, RES9 TEXT
);
CREATE INDEX downloadsByIdentifier ON Tz_Download_Contents (itemIdentifier);
CREATE INDEX downloadsByItemId ON Tz_Download_Contents (itemId);
CREATE INDEX downloadsByPackage ON Tz_Download_Contents (qff_file_name);
CREATE INDEX downloadsByVolume ON Tz_Download_Contents (VID);

-- Additional file of a downloaded item, whose id is unique only within its package. POSITIONAL (3).
CREATE TABLE Tz_Additional_Contents (itemId TEXT, fileName TEXT, qff_file_name TEXT);
CREATE INDEX downloadFilesByItem ON Tz_Additional_Contents (itemId);

-- Track of a downloaded item; itemId holds the item's catalog number as text.
CREATE TABLE Tz_Audio_Tracks (
  itemId TEXT, trackId INTEGER, trackNames TEXT, defaultTrack TEXT, state INTEGER, links TEXT, duration TEXT
);
CREATE INDEX downloadTracksByItem ON Tz_Audio_Tracks (itemId);

-- Keywords of a downloaded item.
CREATE TABLE Tz_Content_Keywords (itemIdentifier INTEGER, itemId TEXT, keywords TEXT);
CREATE INDEX downloadKeywordsByIdentifier ON Tz_Content_Keywords (itemIdentifier);
CREATE INDEX downloadKeywordsByItemId ON Tz_Content_Keywords (itemId);

-- Filter (ctaFilter.filterId) carried by a downloaded item. POSITIONAL (5).
CREATE TABLE Tz_FilterItemMap (
  ItemIdentifier INTEGER, FilterId INTEGER, Relevance NUMERIC, VolumeName TEXT, ProductName TEXT
);
CREATE INDEX downloadFiltersByItem ON Tz_FilterItemMap (ItemIdentifier);
CREATE INDEX downloadFiltersByFilter ON Tz_FilterItemMap (FilterId);

CREATE TRIGGER downloadRemoved AFTER DELETE ON Tz_Download_Contents WHEN OLD.itemIdentifier > 0 BEGIN
  DELETE FROM Tz_Audio_Tracks WHERE itemId = CAST(OLD.itemIdentifier AS TEXT);
  DELETE FROM Tz_Content_Keywords WHERE itemIdentifier = OLD.itemIdentifier;
  DELETE FROM Tz_FilterItemMap WHERE ItemIdentifier = OLD.itemIdentifier;
END;

-- Parent and child ids within a package; the root is "$$TzD$ROOT$$". POSITIONAL (3).
CREATE TABLE Tz_Folder_Contents (itemId TEXT, childItemId TEXT, qff_file_name TEXT);
CREATE INDEX downloadFoldersByParent ON Tz_Folder_Contents (itemId);
CREATE INDEX downloadFoldersByChild ON Tz_Folder_Contents (childItemId);

-- File in a watch folder that the user was asked about: its name, size and time.
CREATE TABLE Tz_Offered_Packages (mark TEXT PRIMARY KEY);

-- Presets, add-on packages, updates ------------------------------------------------------------------------------------

-- One named preset. presetSource 0 built in, 1 saved by the user.
CREATE TABLE Presets_Table (
  presetType TEXT, presetValue TEXT, presetName TEXT, presetSource INTEGER DEFAULT 1, presetSubType TEXT DEFAULT ''
);
CREATE INDEX presetsByType ON Presets_Table (presetType);

-- Origin and upload state of one font, texture or other preset package.
CREATE TABLE K4_Preset_Table (
  UID TEXT, name TEXT, "Desc" TEXT, keys TEXT, type1 TEXT, type2 TEXT, uploadStatus TEXT, author TEXT, cTime TEXT
);
CREATE INDEX presetPackagesByUid ON K4_Preset_Table (UID);

-- One installed add-on package.
CREATE TABLE Plug_In_Table (
  PlugInId INTEGER, PlugInName TEXT, PlugInVersion TEXT, Korvane3Version TEXT, PlugInPath TEXT
);

-- Installed version of one application bundle; type 2: updated from the web.
CREATE TABLE Korvane_Updates_Table (number INTEGER PRIMARY KEY, name TEXT, version TEXT, type INTEGER);

-- Shipped rows -----------------------------------------------------------------------------------------------------------

-- Product lines: identifier = ProductTypes value; singleContent 0 where the keys depend on the category.
INSERT INTO Products_Schema_Table (productIdentifier, productCategory, productDisplayName, singleContent) VALUES
  (1, 'Noisewell', 'Noisewell', 1),
  (2, 'Layerhum', 'Layerhum', 1),
  (3, 'Strumvault', 'Strumvault', 1),
  (4, 'Swoopets', 'Swoopets', 1),
  (5, 'Swoopets HD', 'Swoopets HD', 1),
  (6, 'Quillora', 'Quillora', 1),
  (7, 'Slidewisps', 'Slidewisps', 0),
  (8, 'Cutbench', 'Cutbench', 1),
  (9, 'Clipvault', 'Clipvault', 1),
  (10, 'Kinetiles', 'Kinetiles', 1),
  (11, 'Kinetiles Pro', 'Kinetiles Pro', 0),
  (12, 'Inkforms', 'Inkforms', 1),
  (13, 'Snapreel', 'Snapreel', 1),
  (14, 'Cutbench Pro', 'Cutbench Pro', 0),
  (18, 'Psalmhum', 'Psalmhum', 1),
  (19, 'TzDownloads', 'TzDownloads', 1),
  (20, 'TzTraining', 'TzTraining', 1),
  (22, 'Moodbench', 'Moodbench', 0),
  (23, 'Layerbench', 'Layerbench', 1),
  (24, 'Tz Fonts', 'Tz Fonts', 1),
  (25, 'Chapelvine', 'Chapelvine', 1),
  (26, 'Clipvault HD', 'Clipvault HD', 1),
  (27, 'PlugIns', 'PlugIns', 1),
  (28, 'Cutoutia', 'Cutoutia', 1),
  (29, 'Animbench', 'Animbench', 1),
  (30, 'Grainbench', 'Grainbench', 1),
  (32, 'Quickdeck', 'Quickdeck', 1),
  (33, 'Tunecrate', 'Tunecrate', 1),
  (34, 'Shapebench', 'Shapebench', 1),
  (35, 'Textures', 'Textures', 1),
  (36, 'Quillora Collections', 'Quillora Collections', 1),
  (37, 'Quickdeck for AE', 'Quickdeck for AE', 1),
  (38, 'Quickdeck for Motion', 'Quickdeck for Motion', 1),
  (40, 'Umbralets', 'Umbralets', 1),
  (41, 'Quickdeck for Sony Vegas Pro', 'Quickdeck for Sony Vegas Pro', 1),
  (42, 'Quickdeck for Adobe Premiere Pro', 'Quickdeck for Adobe Premiere Pro', 1),
  (43, 'Livewalls', 'Livewalls', 1);

-- Key names of the two lines whose importer never collects them.
UPDATE Products_Schema_Table SET
  field1 = 'id', field2 = 'name', field3 = 'type', field4 = 'contentType', field5 = 'description',
  field6 = 'hasMoreItems', field7 = 'hasChildItems', field8 = 'sourceFileSize', field9 = 'previewFileSize'
  WHERE productIdentifier = 24;
UPDATE Products_Schema_Table SET
  field1 = 'id', field2 = 'type', field3 = 'originalfps', field4 = 'resx', field5 = 'resy',
  field6 = 'resolution', field7 = 'frames', field8 = 'name', field9 = 'description', field10 = 'sourceFileSize',
  field11 = 'previewFileSize', field12 = 'previewtype', field13 = 'Invert', field14 = 'motiontype', field15 = 'encodingtype',
  field16 = 'seamlesslevel', field17 = 'level', field18 = 'thirdPartyPlugInInfo', field19 = 'matteName', field20 = 'previewColourId',
  field21 = 'isIOL', field22 = 'matteContentId', field23 = 'canBeOpndWthExtr', field24 = 'dpi', field25 = 'content_index'
  WHERE productIdentifier = 29;

INSERT INTO Korvane_Updates_Table (number, name, version, type) VALUES (2, 'Korvane 3.0.app', '3.89 Build 172_a', 2);

INSERT INTO Korvane_Cache_Table (folderName) VALUES
  ('QDLayerPreviews'), ('IKFLayerPreviews'), ('ChapelvineLayerPreviews'), ('CBKProLayerPreviews'), ('CBKThemeLayerPreviews'),
  ('UpdatesXML');

COMMIT;
