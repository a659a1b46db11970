// Tests that every picture which the game's data refers to exists, and that players can tell pictures apart.
#include "content/pictures/SpriteTexture.h"
#include "engine/interface/Sprites.h"
#include "engine/render/DeferredTexture.h"
#include "engine/storage/Resources.h"
#include "game/data/cars/DPart.h"
#include "game/data/races/DRace.h"
#include "game/data/sheets/cars/HeroCarsMovieInfo.h"
#include "game/data/sheets/cars/Manufacturers.h"
#include "game/data/sheets/cars/decal.h"
#include "game/data/sheets/common/CaseNames.h"
#include "game/data/sheets/common/CashPacks.h"
#include "game/data/sheets/common/GoldPacks.h"
#include "game/data/sheets/common/OfferPacks.h"
#include "game/data/sheets/events/ChainEventRaces.h"
#include "game/data/sheets/events/ChainEvents.h"
#include "game/data/sheets/gameplay/ChallengeRaces.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/gameplay/OpponentCharacter.h"
#include "game/data/sheets/gameplay/Takedowns.h"
#include "game/data/sheets/gameplay/TrainingRaces.h"
#include "game/data/sheets/gameplay/VersusLeagues.h"
#include "game/data/sheets/gameplay/VersusRaces.h"
#include "game/data/sheets/missions/MissionPanel.h"
#include "game/data/sheets/series/SeriesRaces.h"
#include "game/data/sheets/ui/Character.h"
#include "game/data/sheets/ui/Countries.h"
#include "game/data/sheets/upgrades/Powerups.h"
#include "tests/World.h"
#include "toolkit/assets/ResourceDirectory.h"
using namespace engine;

// ---- sprites

TEST(Pictures, EachKindOfPartAndEachBrandHasASprite) {
  using Type = DPart::ePartType;
  // The loop counts through the enumerators as integers, so it covers the kinds from Front to
  // Decal in the order of their declaration, both ends included. A kind declared outside this
  // range isn't tested.
  for (int type = int(Type::Front); type <= int(Type::Decal); ++type) {
    EXPECT_TRUE(Sprites::Find(DPart::GetIconOfPartType(Type(type)))) << type;
    for (const Row<DPart> part : DPart::GetParts(Type(type))) {
      // Parts without a brand have no logo to look up. The icon of their kind is still tested
      // above, once per kind.
      if (part->customiseBrand.empty()) continue;
      EXPECT_TRUE(Sprites::Find("Garage/customizeLogo_" + part->customiseBrand)) << part->id;
    }
  }
}

TEST(Pictures, EachPaintHasASprite) {
  for (const Row<DPart> paint : DPart::GetParts(DPart::ePartType::Paint))
    EXPECT_TRUE(Sprites::Find("swatch/" + paint->id)) << paint->id;
}

// The picture of a rim depends on its whole id: the end of "z07" must not be read as the number 7.
TEST(Pictures, RimsKeepTheZerosInTheirNames) {
  // The lambda returns a copy of the pixels, so they outlive the texture. Both pictures are made
  // at 64 x 64, so a difference can only come from their content.
  const auto pixelsOf = [](const char* sprite) { return content::SpriteTextureNow(sprite, 64, 64)->pixels; };
  EXPECT_NE(pixelsOf("rim/rimCustomCHEVROLETz07"), pixelsOf("rim/rimCustomCHEVROLETz7"));
}

TEST(Pictures, EachPowerupHasASprite) {
  for (const Row<DPowerup> powerup : Data_Upgrades::Powerups())
    EXPECT_TRUE(Sprites::Find(powerup->GetIcon(DRewardable::IconType::Large))) << powerup->id;
}

TEST(Pictures, EachManufacturerHasASprite) {
  for (const Row<DManufacturer> maker : Data_Cars::Manufacturers())
    EXPECT_TRUE(Sprites::Find("Garage/manufacturerLogo_" + maker->id)) << maker->id;
}

TEST(Pictures, EachCountryHasAFlag) {
  for (const auto country : Data_UI::Countries()) {
    // Sprite names use lower case: an id "DE" would lead to "flag/de".
    const std::string flag = "flag/" + ToLower(country->id);
    // A missing flag ends the whole test here, before the next line tries to draw it. Countries
    // after it are then not tested.
    ASSERT_TRUE(Sprites::Find(flag)) << country->id;
    EXPECT_NO_THROW(content::SpriteTextureNow(flag, 30, 20)) << country->id;
  }
}

// ---- textures whose paths contain the name in a column of a sheet, or the row's id

using Folder = ResourceDirectory;

// name: "" if the row has no picture
static void ExpectTexture(const ResourceFolder& folder, const std::string& name, const std::string& rowId) {
  // This lets callers pass optional columns without a check of their own. A cell that is empty by
  // mistake therefore passes, too.
  if (name.empty()) return;
  EXPECT_TRUE(Resources::Load<Texture>(folder + name)) << rowId << " names " << folder.pathRuntime << name;
}

TEST(Pictures, EachCaseHasATexture) {
  // The image's name has priority over the row's id: a row "gold" without imageID needs
  // "case_gold". Because of the prefix, the name is never empty, so ExpectTexture skips no case.
  for (const Row<DCaseName> row : Data_Common::CaseNames())
    ExpectTexture(Folder::uiCases, "case_" + (row->imageID.empty() ? row->id : row->imageID), row->id);
}

TEST(Pictures, EachPackInTheStoreHasItsTextures) {
  for (const Row<DCashPack> row : Data_Common::CashPacks()) ExpectTexture(Folder::uiIAPIcons, row->id, row->id);
  for (const Row<DGoldPack> row : Data_Common::GoldPacks()) ExpectTexture(Folder::uiIAPIcons, row->id, row->id);
  for (const Row<DOfferPack> row : Data_Common::OfferPacks()) {
    ExpectTexture(Folder::uiOfferPack, row->image, row->id);
    ExpectTexture(Folder::uiOfferPack, row->extraImage, row->id);
    // The prefix of the name selects the folder. An empty carImage doesn't start with "Hero", so
    // it goes on with uiOfferPack, where ExpectTexture skips it.
    ExpectTexture(row->carImage.starts_with("Hero") ? Folder::uiSeries : Folder::uiOfferPack, row->carImage, row->id);
  }
}

TEST(Pictures, EachDecalHasATexture) {
  // A decal with an overrideTexture shows that picture instead of one named after its id, so only
  // the override has to exist.
  for (const auto row : Data_Cars::decal())
    ExpectTexture(Folder::vehicleDecal, row->overrideTexture.empty() ? row->id : row->overrideTexture, row->id);
}

TEST(Pictures, EachFilmWithAHeroCarHasALogo) {
  for (const auto row : Data_Cars::HeroCarsMovieInfo()) ExpectTexture(Folder::uiMovieLogos, row->movieId, row->id);
}

TEST(Pictures, EachRaceHasATexture) {
  // The sheets have different types of rows. As<DRace>() gives them a common one, so that a single
  // loop can read levelImage from all of them.
  for (const Rows<DRace>& races : {Data_Events::ChainEventRaces().As<DRace>(), Data_Gameplay::ChallengeRaces().As<DRace>(),
           Data_Gameplay::TrainingRaces().As<DRace>(), Data_Gameplay::VersusRaces().As<DRace>(),
           Data_Series::SeriesRaces().As<DRace>()})
    for (const Row<DRace> row : races) ExpectTexture(Folder::uiRaceLadder, row->levelImage, row->id);
}

TEST(Pictures, EachEventHasItsTextures) {
  for (const auto row : Data_Gameplay::Challenges()) ExpectTexture(Folder::uiLiveEvents, row->logoTextureName, row->id);
  for (const auto row : Data_Events::ChainEvents()) {
    ExpectTexture(Folder::uiLiveEvents, row->logoTextureName, row->id);
    ExpectTexture(Folder::uiLiveEvents, row->thumbTextureName, row->id);
  }
}

TEST(Pictures, EachOpponentAndEachCharacterHasItsTextures) {
  for (const auto row : Data_Gameplay::OpponentCharacter()) {
    ExpectTexture(Folder::uiOpponentAvatars, row->avatarImage, row->id);
    ExpectTexture(Folder::uiTakedownTargetIcons, row->takedownHUDIcon, row->id);
  }
  for (const auto row : Data_UI::Character()) ExpectTexture(Folder::uiCharacterImages, row->id, row->id);
}

TEST(Pictures, EachKindOfTakedownHasATexture) {
  for (const auto row : Data_Gameplay::Takedowns()) ExpectTexture(Folder::uiTakedownTypeIcons, row->image, row->id);
}

TEST(Pictures, EachMissionPanelHasABackground) {
  // This covers only bannerBG. The panels' dialogueBG is in another folder, and is loaded in
  // BadgesAndBackgroundsCanBeToldApart.
  for (const auto row : Data_Missions::MissionPanel()) ExpectTexture(Folder::uiMissionsBackgrounds, row->bannerBG, row->id);
}

TEST(Pictures, EachLeagueHasABadgeAndItsOutlines) {
  // Each league needs six textures: three in each of the two folders. The empty suffix stands for
  // the badge itself, so an icon "gold" needs "gold", "gold-outline" and "gold-Qd-outline" in
  // both.
  for (const Row<DVersusLeague> league : Data_Gameplay::VersusLeagues())
    for (const char* path : {"Textures/TournamentTiers/", "Textures/TournamentTiersMask/"})
      for (const char* outline : {"", "-outline", "-Qd-outline"})
        EXPECT_TRUE(Resources::Load<Texture>(path + league->icon + outline)) << league->id;
}

// ---- pictures that must differ

// Decals are won or unlocked one by one, so no two may look alike. Two decals may only share a picture if they show it at different
// places across the car.
TEST(Pictures, DecalsCanBeToldApart) {
  // The ids of the decals found so far, by the pixels of their picture and their position across the car
  std::map<std::pair<std::vector<uint32_t>, float>, std::string> known;
  for (const auto decal : Data_Cars::decal()) {
    // Decals with an overrideTexture are left out because their picture isn't found under their
    // own id, and may be shared on purpose.
    if (decal->id == "noned" || !decal->overrideTexture.empty()) continue;
    const Ref<DeferredTexture> picture = Resources::Load<Texture>(Folder::vehicleDecal + decal->id).As<DeferredTexture>();
    // The pixels have to be painted before they are used as a key below. Otherwise the comparison
    // wouldn't see the finished picture.
    picture->PaintNow();
    const float offsetAcross = decal->uv.z;
    // The pixels are moved into the key, so the picture can't be used after this. If the key
    // exists, try_emplace keeps the old entry, and other names the earlier decal. The same pixels
    // at offsets 0.2 and 0.5 are two keys, but twice at 0.2 they are a duplicate. Offsets are
    // compared exactly.
    const auto [other, isNew] = known.try_emplace({std::move(picture->pixels), offsetAcross}, decal->id);
    EXPECT_TRUE(isNew) << decal->id << " looks like " << other->second;
  }
}

// Returns every fourth pixel of every fourth row, which is enough to compare pictures.
static std::vector<uint32_t> SamplePixels(const Texture& texture) {
  // A picture of 256 x 256 pixels gives 64 x 64 samples, a sixteenth of its pixels. Pictures that
  // differ only between the sampled pixels count as equal.
  constexpr int step = 4;
  std::vector<uint32_t> pixels;
  // Rows and columns start at 0, so even a picture smaller than the step gives a sample, unless it
  // is empty. The size isn't part of the result: 64 x 16 and 16 x 64 pixels both give 64 samples.
  for (int y = 0; y < texture.Height(); y += step)
    for (int x = 0; x < texture.Width(); x += step) pixels.push_back(texture.At(x, y));
  return pixels;
}

TEST(Pictures, BadgesAndBackgroundsCanBeToldApart) {
  std::set<std::string> paths;  // several rows can name the same picture
  for (const Row<DStoryCharacter> character : Data_UI::Character())
    for (const std::string& badge : {character->badge, character->badgeBlack})
      if (!badge.empty()) paths.insert("Textures/CharacterBadges/" + badge);
  // Each panel must name a dialogueBG. There is no check for empty names here, and one would add
  // the bare folder to the paths.
  for (const Row<DMissionPanel> panel : Data_Missions::MissionPanel()) paths.insert("Textures/Backgrounds/" + panel->dialogueBG);
  for (const Row<DVersusLeague> league : Data_Gameplay::VersusLeagues())
    if (!league->panelBackground.empty()) paths.insert("Textures/GameModes/" + league->panelBackground);

  std::map<std::vector<uint32_t>, std::string> known;  // paths by pixels
  // Each path occurs once in the set, so equal samples mean that two different paths show the same
  // picture, and not that one was loaded twice.
  for (const std::string& path : paths) {
    const Ref<Texture> texture = Resources::Load<Texture>(path);
    ASSERT_TRUE(texture) << path << " has no maker";
    // Only deferred textures have to be painted before they are sampled. Others are sampled as
    // they were loaded.
    if (const auto deferred = texture.As<DeferredTexture>()) deferred->PaintNow();
    const auto [other, isNew] = known.try_emplace(SamplePixels(*texture), path);
    EXPECT_TRUE(isNew) << path << " looks like " << other->second;
  }
}
