#pragma once
#include <string>
#include <string_view>

// A folder of the game's resources. A resource's path is the folder's path plus the resource's name.
struct ResourceDirectory {
  std::string_view pathRuntime;  // ends with "/", or is empty
  std::string operator+(std::string_view name) const { return std::string(pathRuntime).append(name); }

  static const ResourceDirectory vehicleModel, vehicleTemplate, vehiclePaint, vehiclePaintUI, vehicleDecal, vehicleRims,
      vehicleWings, vehicleTyres, vehicleDiscBrakes, vehicleDrumBrakes, vehicleMaterial, vehicleCubeMap, vehicleShadow,
      vehicleShadowFast, caseMaterials, engineExtras, engineLevel, engineLevel_Dev, engineGhostReplay, engineTrackPiece,
      engineTrackShowcase, engineRaceFinish, engineFX, uiSprites_Cars, uiSprites_CustomiseBrands, uiSprites_Manufacturer,
      uiSprites_CountryFlags, uiCarTypeIcons, uiPlayerAvatars, uiOpponentAvatars, uiCharacterImages, uiMovieLogos, uiBackgrounds,
      uiCharacterBadges, uiStarBadges, uiTakedownTargetIcons, uiTakedownTypeIcons, uiGameModeBGs, uiTournamentTiers,
      uiTournamentTiersMask, uiLadderBackgrounds, uiSpecialEventCarThumbnails, uiRaceLadder, uiRaceLadderHeader,
      uiRaceLadderHeaderLogos, uiTutorialImages, uiStoreBGs, uiIAPIcons, uiCases, uiRaceModes, uiSeries, uiOfferPack,
      uiGarageEnviros, uiGarageEnviroBackdrop, uiCaseAnimation, uiBackdrops, uiMissionsBackgrounds, uiCarThumbs, uiCarThumbsSetup,
      uiAnimation, uiEventPrizeBG, uiCharacterImageMetaData, uiTutorialPopup, uiLiveEvents, uiLocalisedLogos, fontAssetsRichText;
};

inline constexpr ResourceDirectory ResourceDirectory::vehicleModel{"Vehicle/Model/"};
inline constexpr ResourceDirectory ResourceDirectory::vehicleTemplate{"Vehicle/Prefab/"};
inline constexpr ResourceDirectory ResourceDirectory::vehiclePaint{"Vehicle/Paint/"};
inline constexpr ResourceDirectory ResourceDirectory::vehiclePaintUI{"Vehicle/PaintUI/"};
inline constexpr ResourceDirectory ResourceDirectory::vehicleDecal{"Vehicle/Decal/"};
inline constexpr ResourceDirectory ResourceDirectory::vehicleRims{"Vehicle/Model/Rims/"};
inline constexpr ResourceDirectory ResourceDirectory::vehicleWings{"Vehicle/Model/Wings/"};
inline constexpr ResourceDirectory ResourceDirectory::vehicleTyres{"Vehicle/Model/Tyres/"};
inline constexpr ResourceDirectory ResourceDirectory::vehicleDiscBrakes{"Vehicle/Model/discBrake/"};
inline constexpr ResourceDirectory ResourceDirectory::vehicleDrumBrakes{"Vehicle/Model/drumBrake/"};
inline constexpr ResourceDirectory ResourceDirectory::vehicleMaterial{"Vehicle/Material/"};
inline constexpr ResourceDirectory ResourceDirectory::vehicleCubeMap{"Vehicle/CubeMap/"};
inline constexpr ResourceDirectory ResourceDirectory::vehicleShadow{"Vehicle/Shadow/"};
inline constexpr ResourceDirectory ResourceDirectory::vehicleShadowFast{"Vehicle/ShadowFast/"};
inline constexpr ResourceDirectory ResourceDirectory::caseMaterials{"CaseMaterials/"};
inline constexpr ResourceDirectory ResourceDirectory::engineExtras{"Extras/"};
inline constexpr ResourceDirectory ResourceDirectory::engineLevel{"Tracks/"};
inline constexpr ResourceDirectory ResourceDirectory::engineLevel_Dev{"Development/Trackpieces/"};
inline constexpr ResourceDirectory ResourceDirectory::engineGhostReplay{""};
inline constexpr ResourceDirectory ResourceDirectory::engineTrackPiece{"Development/Trackpieces/"};
inline constexpr ResourceDirectory ResourceDirectory::engineTrackShowcase{"TrackShowcase/"};
inline constexpr ResourceDirectory ResourceDirectory::engineRaceFinish{"RaceFinish/"};
inline constexpr ResourceDirectory ResourceDirectory::engineFX{""};
inline constexpr ResourceDirectory ResourceDirectory::uiSprites_Cars{"Cars/"};
inline constexpr ResourceDirectory ResourceDirectory::uiSprites_CustomiseBrands{"CustomiseBrands/"};
inline constexpr ResourceDirectory ResourceDirectory::uiSprites_Manufacturer{"Manufacturer/"};
inline constexpr ResourceDirectory ResourceDirectory::uiSprites_CountryFlags{"CountryFlags/"};
inline constexpr ResourceDirectory ResourceDirectory::uiCarTypeIcons{"Textures/CarTypeIcons/"};
inline constexpr ResourceDirectory ResourceDirectory::uiPlayerAvatars{"Textures/Avatars/"};
inline constexpr ResourceDirectory ResourceDirectory::uiOpponentAvatars{"Textures/AIAvatars/"};
inline constexpr ResourceDirectory ResourceDirectory::uiCharacterImages{"Textures/Characters/"};
inline constexpr ResourceDirectory ResourceDirectory::uiMovieLogos{"Textures/MovieLogos/"};
inline constexpr ResourceDirectory ResourceDirectory::uiBackgrounds{"Textures/Backgrounds/"};
inline constexpr ResourceDirectory ResourceDirectory::uiCharacterBadges{"Textures/CharacterBadges/"};
inline constexpr ResourceDirectory ResourceDirectory::uiStarBadges{"Textures/StarBadges/"};
inline constexpr ResourceDirectory ResourceDirectory::uiTakedownTargetIcons{"Textures/TakedownTargetIcons/"};
inline constexpr ResourceDirectory ResourceDirectory::uiTakedownTypeIcons{"Textures/TakedownIcons/"};
inline constexpr ResourceDirectory ResourceDirectory::uiGameModeBGs{"Textures/GameModes/"};
inline constexpr ResourceDirectory ResourceDirectory::uiTournamentTiers{"Textures/TournamentTiers/"};
inline constexpr ResourceDirectory ResourceDirectory::uiTournamentTiersMask{"Textures/TournamentTiersMask/"};
inline constexpr ResourceDirectory ResourceDirectory::uiLadderBackgrounds{"Textures/Ladders/"};
inline constexpr ResourceDirectory ResourceDirectory::uiSpecialEventCarThumbnails{"Textures/SpecialEventCarThumbnails/"};
inline constexpr ResourceDirectory ResourceDirectory::uiRaceLadder{"Textures/RaceLadder/"};
inline constexpr ResourceDirectory ResourceDirectory::uiRaceLadderHeader{"Textures/RaceLadder/Header/"};
inline constexpr ResourceDirectory ResourceDirectory::uiRaceLadderHeaderLogos{"Textures/RaceLadder/Header/Logos/"};
inline constexpr ResourceDirectory ResourceDirectory::uiTutorialImages{"Textures/GameTutorial/"};
inline constexpr ResourceDirectory ResourceDirectory::uiStoreBGs{"Textures/Store/"};
inline constexpr ResourceDirectory ResourceDirectory::uiIAPIcons{"Textures/IAPIcons/"};
inline constexpr ResourceDirectory ResourceDirectory::uiCases{"Textures/Cases/"};
inline constexpr ResourceDirectory ResourceDirectory::uiRaceModes{"Textures/RaceModeIcons/"};
inline constexpr ResourceDirectory ResourceDirectory::uiSeries{"Textures/Series/"};
inline constexpr ResourceDirectory ResourceDirectory::uiOfferPack{"Textures/OfferPack/"};
inline constexpr ResourceDirectory ResourceDirectory::uiGarageEnviros{"GarageEnviros/"};
inline constexpr ResourceDirectory ResourceDirectory::uiGarageEnviroBackdrop{"GarageEnviros/Backdrops/"};
inline constexpr ResourceDirectory ResourceDirectory::uiCaseAnimation{"CaseAnimation/"};
inline constexpr ResourceDirectory ResourceDirectory::uiBackdrops{"Backdrops/"};
inline constexpr ResourceDirectory ResourceDirectory::uiMissionsBackgrounds{"Textures/MissionBackgrounds/"};
inline constexpr ResourceDirectory ResourceDirectory::uiCarThumbs{"CarThumbs/"};
inline constexpr ResourceDirectory ResourceDirectory::uiCarThumbsSetup{"CarThumbs/Setup/"};
inline constexpr ResourceDirectory ResourceDirectory::uiAnimation{""};
inline constexpr ResourceDirectory ResourceDirectory::uiEventPrizeBG{"EventPrizeBG/"};
inline constexpr ResourceDirectory ResourceDirectory::uiCharacterImageMetaData{"CharacterImageMetaData/"};
inline constexpr ResourceDirectory ResourceDirectory::uiTutorialPopup{"TutorialPopup/"};
inline constexpr ResourceDirectory ResourceDirectory::uiLiveEvents{"Textures/LiveEvents/"};
inline constexpr ResourceDirectory ResourceDirectory::uiLocalisedLogos{"Textures/LocalisedLogos/"};
inline constexpr ResourceDirectory ResourceDirectory::fontAssetsRichText{"Fonts/"};
