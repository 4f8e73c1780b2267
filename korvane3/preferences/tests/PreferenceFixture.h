// The whole preference file of somebody who never changed anything, in its order. Capitals stand for what depends on the machine.
#pragma once

// Holds the expected document as one raw string, so its indentation and line breaks are part of
// the text. The capitals need real values before numbers can be read from it; when replacing them,
// TYPE4 is also the beginning of TYPE40, TYPE41 and TYPE42. The three column lists have the same
// 22 columns in the same order and with the same widths, and differ in visibility alone. Their
// columns carry no place, so their order in the file counts. Both alerts are on with empty
// user-selected files, which PreferenceParser fills with its standard sounds.
static constexpr const char* preferenceFixture = R"xml(<korvane version="3.0">
  <preference>
    <appWindow posx="0" posy="0" width="0" height="0" maximised="0"/>
    <desktop resx="WIDTH" resy="HEIGHT"/>
    <skin name="Default" version=""/>
    <applicationpath>
      <batchList lastloadpath="" lastsavepath="" lastsaveaspath="" type="-1"/>
      <settings lastloadpath="" lastsavepath=""/>
      <installproduct path=""/>
      <catalogmanager sourcpath="" targetpath=""/>
      <migratecatalog targetpath=""/>
      <remixersettings lastsavepath="" type="-1"/>
      <wizard lastsavepath="" type="-1"/>
    </applicationpath>
    <general>
      <option autoUpdateBrowser="0" maintainSearchHistory="1" showTooltip="1" applyGlassEffectToBatchImage="0" applySettingsOnBatchIcon="1">
        <soundAlerts alertOnRenderComplete="1" alertOnInsertDisc="1" shouldRepeatAlert="1" currentRCAlertFileIndex="1" currentIDAlertFileIndex="2" currentRCAlertFileName="ALERT" currentIDAlertFileName="CHORD" userSelectedRCAlertFile="" userSelectedIDAlertFile="" repeatAlertIntervalInSeconds="30"/>
      </option>
      <dialog>
        <generaldialog notifyonemptysearch="1" notifyonshymodeemptyclick="1" notifyonpreviewsnotinstall="1" notifyonremovemyproduct="1" notifyonapplymask="1" notifyonpixelaspectratiochange="1" notifyWhenCategorizeOffWillAlsoResetShyMode="1" notifyoncorruptbatchImage="1" promptInsertDiscNotifyForNWX3Item="1" promptInsertDiscNotifyForNWX2Item="1" promptInsertDiscNotifyForNWX4Item="1"/>
        <batchdialog notifyonclearbatchlist="1" notifyonremoveediteditem="1" notifyonreplaceeditedsettings="1" notifyonunselectsettingsclick="1" notifyonemptysettingsclick="1" notifyonemptyrenderselectedclick="1" notifyonemptyrenderallclick="1" notifytosavebatchonappexit="1" notifyonrenderitemdropinbatchlist="1"/>
        <korvanelistdialog notifyondeletefolder="1" notifyondropsameitem="1" notifyondropsamefolder="1" notifyondropitemtoparentitem="1" notifyonfoldernameexists="1" notifyondropitemtofolder="1" notifyonrendermovienotfound="1" notifyondeleteitemfromlist="1" notifyWhenRenderingLayeredPhotoshopFiles="1"/>
      </dialog>
      <PreviewStream StreamOption="0"/>
      <LayerPreview LayerOptionState="1" LayerOption="12001"/>
      <mode rendermode="MODE" rampreviewmode="1"/>
      <ExternalEditorPathForIllustrator ExternalEditorPathForIllustrator=""/>
      <ExternalEditorPath ExternalEditorPath=""/>
      <AiExternalEditor/>
      <AnimationExternalEditor/>
      <GraphicExternalEditor/>
      <AbkExportDialog SaveFlag="0" ScalePer="0" ImageFormat="0" OutputPath="" ScaleQuality="0"/>
      <PhotoshopPath PhotoshopPath=""/>
      <CTAExternalEdtr CTAExternalEdtr=""/>
      <DesignedBy DesignedBy=""/>
      <PreviewInEditWindowFlags Browser="1" Pattern="1" Texture="1" Gradient="1"/>
      <TzFont ShowFormatText="1" FormatTextOption="8"/>
      <ProjectsPath/>
      <AfterEffects AfterEffects=""/>
      <AdobePrimierePath AdobePrimierePath=""/>
      <MotionCutPath MotionCutPath=""/>
      <VegasPath VegasPath=""/>
      <SelectedSourceResolutionType SelectedSourceResolutionType="-1"/>
      <ThumbnailProperties>
        <ProductThumProp ProductName="TYPE26" CellSize="213" NoOfthumbnailSells="3" IsThumnailSizeFixed="1" ToShowThumbnailSize="213" IsDisplayNameShown="1" IsShowIcnsOnMouseOvr="0"/>
        <ProductThumProp ProductName="TYPE23" CellSize="160" NoOfthumbnailSells="3" IsThumnailSizeFixed="1" ToShowThumbnailSize="160" IsDisplayNameShown="1" IsShowIcnsOnMouseOvr="0"/>
        <ProductThumProp ProductName="TYPE28" CellSize="160" NoOfthumbnailSells="3" IsThumnailSizeFixed="1" ToShowThumbnailSize="160" IsDisplayNameShown="1" IsShowIcnsOnMouseOvr="0"/>
        <ProductThumProp ProductName="TYPE30" CellSize="120" NoOfthumbnailSells="5" IsThumnailSizeFixed="1" ToShowThumbnailSize="120" IsDisplayNameShown="1" IsShowIcnsOnMouseOvr="0"/>
        <ProductThumProp ProductName="TYPE29" CellSize="213" NoOfthumbnailSells="5" IsThumnailSizeFixed="1" ToShowThumbnailSize="213" IsDisplayNameShown="0" IsShowIcnsOnMouseOvr="1"/>
        <ProductThumProp ProductName="TYPE4" CellSize="213" NoOfthumbnailSells="3" IsThumnailSizeFixed="1" ToShowThumbnailSize="213" IsDisplayNameShown="1" IsShowIcnsOnMouseOvr="0"/>
        <ProductThumProp ProductName="TYPE32" CellSize="213" NoOfthumbnailSells="5" IsThumnailSizeFixed="1" ToShowThumbnailSize="213" IsDisplayNameShown="0" IsShowIcnsOnMouseOvr="0"/>
        <ProductThumProp ProductName="TYPE37" CellSize="213" NoOfthumbnailSells="5" IsThumnailSizeFixed="1" ToShowThumbnailSize="213" IsDisplayNameShown="0" IsShowIcnsOnMouseOvr="0"/>
        <ProductThumProp ProductName="TYPE38" CellSize="213" NoOfthumbnailSells="5" IsThumnailSizeFixed="1" ToShowThumbnailSize="213" IsDisplayNameShown="0" IsShowIcnsOnMouseOvr="0"/>
        <ProductThumProp ProductName="TYPE41" CellSize="213" NoOfthumbnailSells="5" IsThumnailSizeFixed="1" ToShowThumbnailSize="213" IsDisplayNameShown="0" IsShowIcnsOnMouseOvr="0"/>
        <ProductThumProp ProductName="TYPE42" CellSize="213" NoOfthumbnailSells="5" IsThumnailSizeFixed="1" ToShowThumbnailSize="213" IsDisplayNameShown="0" IsShowIcnsOnMouseOvr="0"/>
        <ProductThumProp ProductName="TYPE34" CellSize="300" NoOfthumbnailSells="3" IsThumnailSizeFixed="1" ToShowThumbnailSize="300" IsDisplayNameShown="0" IsShowIcnsOnMouseOvr="0"/>
        <ProductThumProp ProductName="TYPE35" CellSize="160" NoOfthumbnailSells="3" IsThumnailSizeFixed="1" ToShowThumbnailSize="160" IsDisplayNameShown="0" IsShowIcnsOnMouseOvr="0"/>
        <ProductThumProp ProductName="TYPE36" CellSize="300" NoOfthumbnailSells="3" IsThumnailSizeFixed="1" ToShowThumbnailSize="300" IsDisplayNameShown="0" IsShowIcnsOnMouseOvr="0"/>
        <ProductThumProp ProductName="TYPE40" CellSize="213" NoOfthumbnailSells="5" IsThumnailSizeFixed="1" ToShowThumbnailSize="213" IsDisplayNameShown="0" IsShowIcnsOnMouseOvr="0"/>
      </ThumbnailProperties>
      <TableHeaderProperties>
        <ProductHeader_23>
          <LED visibility="1" width="20"/>
          <Icon visibility="1" width="65"/>
          <LEDWithFolder visibility="0" width="50"/>
          <SongName visibility="0" width="100"/>
          <Name visibility="0" width="95"/>
          <Class visibility="0" width="65"/>
          <Category visibility="0" width="85"/>
          <FileName visibility="1" width="100"/>
          <DiscID visibility="1" width="80"/>
          <Description visibility="0" width="125"/>
          <ContentType visibility="1" width="100"/>
          <Duration visibility="1" width="75"/>
          <SourceResolution visibility="1" width="100"/>
          <Volume visibility="1" width="65"/>
          <Keywords visibility="1" width="125"/>
          <Artists visibility="0" width="100"/>
          <Composers visibility="0" width="100"/>
          <Lyricists visibility="0" width="100"/>
          <Publisher visibility="0" width="100"/>
          <CopyrightInfo visibility="0" width="100"/>
          <TempoMeter visibility="0" width="100"/>
          <OriginalFramerate visibility="1" width="100"/>
        </ProductHeader_23>
        <ProductHeader_26>
          <LED visibility="1" width="20"/>
          <Icon visibility="1" width="65"/>
          <LEDWithFolder visibility="0" width="50"/>
          <SongName visibility="0" width="100"/>
          <Name visibility="0" width="95"/>
          <Class visibility="0" width="65"/>
          <Category visibility="0" width="85"/>
          <FileName visibility="1" width="100"/>
          <DiscID visibility="1" width="80"/>
          <Description visibility="1" width="125"/>
          <ContentType visibility="1" width="100"/>
          <Duration visibility="1" width="75"/>
          <SourceResolution visibility="1" width="100"/>
          <Volume visibility="1" width="65"/>
          <Keywords visibility="0" width="125"/>
          <Artists visibility="0" width="100"/>
          <Composers visibility="0" width="100"/>
          <Lyricists visibility="0" width="100"/>
          <Publisher visibility="0" width="100"/>
          <CopyrightInfo visibility="0" width="100"/>
          <TempoMeter visibility="0" width="100"/>
          <OriginalFramerate visibility="0" width="100"/>
        </ProductHeader_26>
        <ProductHeader_33>
          <LED visibility="0" width="20"/>
          <Icon visibility="0" width="65"/>
          <LEDWithFolder visibility="1" width="50"/>
          <SongName visibility="1" width="100"/>
          <Name visibility="0" width="95"/>
          <Class visibility="0" width="65"/>
          <Category visibility="0" width="85"/>
          <FileName visibility="0" width="100"/>
          <DiscID visibility="1" width="80"/>
          <Description visibility="0" width="125"/>
          <ContentType visibility="0" width="100"/>
          <Duration visibility="1" width="75"/>
          <SourceResolution visibility="0" width="100"/>
          <Volume visibility="0" width="65"/>
          <Keywords visibility="1" width="125"/>
          <Artists visibility="0" width="100"/>
          <Composers visibility="1" width="100"/>
          <Lyricists visibility="0" width="100"/>
          <Publisher visibility="0" width="100"/>
          <CopyrightInfo visibility="0" width="100"/>
          <TempoMeter visibility="0" width="100"/>
          <OriginalFramerate visibility="0" width="100"/>
        </ProductHeader_33>
      </TableHeaderProperties>
    </general>
    <history>
      <search/>
      <outputpath/>
    </history>
    <panels>
      <productview myproduct="1" shymode="0" CategoryMode="1"/>
      <browser type="0" lastviewedproduct="" lastviewedvolume="" lastviewedcategory="" lastviewedsubcategory="" lastviewedsubsubcategory="" TzDView="2" TreePanelWidth="TREE" BatchPanelWidth="BATCH">
        <thumbnail cvthdspeedoption="1"/>
        <detail detailviewpreviewsize="" autoPlay="1" autoExpand="1" type="-1">
          <column name="" sort=""/>
        </detail>
        <communityBrowser sortByOption="1" itemsPerPageOption="7"/>
        <ShownColumns Artist="1" Composer="0" CopyDate="0" DiscID="1" Duration="1" Keywords="1" Lyricist="0" Publisher="0" Volume="1" Tempo="0"/>
      </browser>
      <batch viewtype="0"/>
    </panels>
  </preference>
</korvane>)xml";
