/*
 * Turns a kind of resource and a bare name into the path under which the resource is found. The
 * constants are path prefixes fixed at compile time; callers hand one to a loading function such
 * as Assets::LoadTexture together with a name, and operator+ joins such a pair. For example,
 * vehiclePaint and the name "red" give "Vehicle/Paint/red". Nothing here checks that a folder or a
 * resource exists, so a misspelt prefix compiles and shows only when something is loaded from it.
 */
#pragma once
#include <string>
#include <string_view>

// A folder of the game's resources. A resource's path is the folder's path plus the resource's name.
struct ResourceFolder {
  // Only a view: the characters have to outlive the folder. String literals do, whereas a view of
  // a temporary std::string would dangle.
  std::string_view pathRuntime;  // ends with "/", or is empty
  // Adds no separator, which is why the prefix has to bring its own slash: "Cars" and "a" would
  // become "Carsa". The result owns its characters, and an empty name yields the prefix alone.
  std::string operator+(std::string_view name) const { return std::string(pathRuntime).append(name); }
};

// The folders, by what they contain. Some paths are empty: the names of these resources already contain a folder.
struct ResourceDirectory {
  // ---- vehicles
  static constexpr ResourceFolder vehicleModel{"Vehicle/Model/"};
  static constexpr ResourceFolder vehicleTemplate{"Vehicle/Prefab/"};
  static constexpr ResourceFolder vehiclePaint{"Vehicle/Paint/"};
  static constexpr ResourceFolder vehicleDecal{"Vehicle/Decal/"};
  // Lies within vehicleModel, so vehicleModel with the name "Rims/a" gives the same path as this
  // folder with "a". The same holds for the wings, tyres and brakes below with their own
  // subfolders.
  static constexpr ResourceFolder vehicleRims{"Vehicle/Model/Rims/"};
  static constexpr ResourceFolder vehicleWings{"Vehicle/Model/Wings/"};
  static constexpr ResourceFolder vehicleTyres{"Vehicle/Model/Tyres/"};
  static constexpr ResourceFolder vehicleDiscBrakes{"Vehicle/Model/discBrake/"};
  static constexpr ResourceFolder vehicleDrumBrakes{"Vehicle/Model/drumBrake/"};
  static constexpr ResourceFolder vehicleMaterial{"Vehicle/Material/"};

  // ---- races and cases
  static constexpr ResourceFolder caseMaterials{"CaseMaterials/"};
  static constexpr ResourceFolder engineExtras{"Extras/"};  // objects of single races, such as the truck boss
  static constexpr ResourceFolder engineLevel{"Tracks/"};
  // With an empty prefix the name is the whole path: "Folder/a" stays "Folder/a".
  static constexpr ResourceFolder engineGhostReplay{""};
  static constexpr ResourceFolder engineTrackShowcase{"TrackShowcase/"};  // shots of the track before the start
  static constexpr ResourceFolder engineRaceFinish{"RaceFinish/"};
  static constexpr ResourceFolder engineFX{""};

  // ---- interface
  static constexpr ResourceFolder uiSprites_Cars{"Cars/"};
  static constexpr ResourceFolder uiPlayerAvatars{"Textures/Avatars/"};
  // Separate from uiPlayerAvatars, so the same name in both gives two different paths.
  static constexpr ResourceFolder uiOpponentAvatars{"Textures/AIAvatars/"};
  static constexpr ResourceFolder uiCharacterImages{"Textures/Characters/"};
  static constexpr ResourceFolder uiMovieLogos{"Textures/MovieLogos/"};
  static constexpr ResourceFolder uiBackgrounds{"Textures/Backgrounds/"};
  static constexpr ResourceFolder uiCharacterBadges{"Textures/CharacterBadges/"};
  static constexpr ResourceFolder uiTakedownTargetIcons{"Textures/TakedownTargetIcons/"};
  static constexpr ResourceFolder uiTakedownTypeIcons{"Textures/TakedownIcons/"};
  static constexpr ResourceFolder uiGameModeBGs{"Textures/GameModes/"};
  static constexpr ResourceFolder uiTournamentTiers{"Textures/TournamentTiers/"};
  static constexpr ResourceFolder uiRaceLadder{"Textures/RaceLadder/"};
  static constexpr ResourceFolder uiIAPIcons{"Textures/IAPIcons/"};
  static constexpr ResourceFolder uiCases{"Textures/Cases/"};
  static constexpr ResourceFolder uiSeries{"Textures/Series/"};
  static constexpr ResourceFolder uiOfferPack{"Textures/OfferPack/"};
  static constexpr ResourceFolder uiGarageEnviros{"GarageEnviros/"};
  static constexpr ResourceFolder uiGarageEnviroBackdrop{"GarageEnviros/Backdrops/"};
  static constexpr ResourceFolder uiCaseAnimation{"CaseAnimation/"};
  // Not the folder of uiGarageEnviroBackdrop: the name "a" gives "Backdrops/a" here, but
  // "GarageEnviros/Backdrops/a" there.
  static constexpr ResourceFolder uiBackdrops{"Backdrops/"};
  static constexpr ResourceFolder uiMissionsBackgrounds{"Textures/MissionBackgrounds/"};
  static constexpr ResourceFolder uiCharacterImageMetaData{"CharacterImageMetaData/"};
  static constexpr ResourceFolder uiLiveEvents{"Textures/LiveEvents/"};
  static constexpr ResourceFolder uiLocalisedLogos{"Textures/LocalisedLogos/"};

  // ---- not used by the game yet
  static constexpr ResourceFolder vehiclePaintUI{"Vehicle/PaintUI/"};
  static constexpr ResourceFolder vehicleCubeMap{"Vehicle/CubeMap/"};
  static constexpr ResourceFolder vehicleShadow{"Vehicle/Shadow/"};
  static constexpr ResourceFolder vehicleShadowFast{"Vehicle/ShadowFast/"};
  static constexpr ResourceFolder engineLevel_Dev{"Development/Trackpieces/"};
  // The same path as engineLevel_Dev; to move the folder, both constants have to change.
  static constexpr ResourceFolder engineTrackPiece{"Development/Trackpieces/"};
  static constexpr ResourceFolder uiSprites_CustomiseBrands{"CustomiseBrands/"};
  static constexpr ResourceFolder uiSprites_Manufacturer{"Manufacturer/"};
  static constexpr ResourceFolder uiSprites_CountryFlags{"CountryFlags/"};
  static constexpr ResourceFolder uiCarTypeIcons{"Textures/CarTypeIcons/"};
  static constexpr ResourceFolder uiStarBadges{"Textures/StarBadges/"};
  static constexpr ResourceFolder uiTournamentTiersMask{"Textures/TournamentTiersMask/"};
  static constexpr ResourceFolder uiLadderBackgrounds{"Textures/Ladders/"};
  static constexpr ResourceFolder uiSpecialEventCarThumbnails{"Textures/SpecialEventCarThumbnails/"};
  static constexpr ResourceFolder uiRaceLadderHeader{"Textures/RaceLadder/Header/"};
  // Nested two levels below uiRaceLadder; since each constant spells out its full path, renaming
  // the outer folder means editing all three.
  static constexpr ResourceFolder uiRaceLadderHeaderLogos{"Textures/RaceLadder/Header/Logos/"};
  static constexpr ResourceFolder uiTutorialImages{"Textures/GameTutorial/"};
  static constexpr ResourceFolder uiStoreBGs{"Textures/Store/"};
  static constexpr ResourceFolder uiRaceModes{"Textures/RaceModeIcons/"};
  static constexpr ResourceFolder uiCarThumbs{"CarThumbs/"};
  // A subfolder of uiCarThumbs, reachable from there too with a name such as "Setup/a".
  static constexpr ResourceFolder uiCarThumbsSetup{"CarThumbs/Setup/"};
  static constexpr ResourceFolder uiAnimation{""};
  static constexpr ResourceFolder uiEventPrizeBG{"EventPrizeBG/"};
  static constexpr ResourceFolder uiTutorialPopup{"TutorialPopup/"};
  static constexpr ResourceFolder fontAssetsRichText{"Fonts/"};
};
