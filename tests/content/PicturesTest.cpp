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
  for (int type = int(Type::Front); type <= int(Type::Decal); ++type) {
    EXPECT_TRUE(Sprites::Find(DPart::GetIconOfPartType(Type(type)))) << type;
    for (Row<DPart> part : DPart::GetParts(Type(type))) {
      if (part->customiseBrand.empty()) continue;
      EXPECT_TRUE(Sprites::Find("Garage/customizeLogo_" + part->customiseBrand)) << part->id;
    }
  }
}

TEST(Pictures, EachPaintHasASprite) {
  for (Row<DPart> paint : DPart::GetParts(DPart::ePartType::Paint)) EXPECT_TRUE(Sprites::Find("swatch/" + paint->id)) << paint->id;
}

// The picture of a rim depends on its whole id: the end of "z07" must not be read as the number 7.
TEST(Pictures, RimsKeepTheZerosInTheirNames) {
  const auto pixelsOf = [](const char* sprite) { return content::SpriteTextureNow(sprite, 64, 64)->pixels; };
  EXPECT_NE(pixelsOf("rim/rimCustomCHEVROLETz07"), pixelsOf("rim/rimCustomCHEVROLETz7"));
}

TEST(Pictures, EachPowerupHasASprite) {
  for (Row<DPowerup> powerup : Data_Upgrades::Powerups())
    EXPECT_TRUE(Sprites::Find(powerup->GetIcon(DRewardable::IconType::Large))) << powerup->id;
}

TEST(Pictures, EachManufacturerHasASprite) {
  for (Row<DManufacturer> maker : Data_Cars::Manufacturers())
    EXPECT_TRUE(Sprites::Find("Garage/manufacturerLogo_" + maker->id)) << maker->id;
}

TEST(Pictures, EachCountryHasAFlag) {
  for (auto country : Data_UI::Countries()) {
    const std::string flag = "flag/" + ToLower(country->id);
    ASSERT_TRUE(Sprites::Find(flag)) << country->id;
    EXPECT_NO_THROW(content::SpriteTextureNow(flag, 30, 20)) << country->id;
  }
}

// ---- textures

TEST(Pictures, EachLeagueHasABadgeAndItsOutlines) {
  for (Row<DVersusLeague> league : Data_Gameplay::VersusLeagues())
    for (const char* path : {"Textures/TournamentTiers/", "Textures/TournamentTiersMask/"})
      for (const char* outline : {"", "-outline", "-Qd-outline"})
        EXPECT_TRUE(Resources::Load<Texture>(path + league->icon + outline)) << league->id;
}

// Decals are won or unlocked one by one, so no two may look alike. Two decals may only share a picture if they show it at different
// places across the car.
TEST(Pictures, EachDecalHasItsOwnPicture) {
  // The ids of the decals found so far, by the pixels of their picture and their position across the car
  std::map<std::pair<std::vector<uint32_t>, float>, std::string> known;
  for (auto decal : Data_Cars::decal()) {
    if (decal->id == "noned" || !decal->overrideTexture.empty()) continue;
    const Ref<DeferredTexture> picture =
        Resources::Load<Texture>(ResourceDirectory::vehicleDecal + decal->id).As<DeferredTexture>();
    picture->PaintNow();
    const float offsetAcross = decal->uv.z;
    const auto [other, isNew] = known.try_emplace({std::move(picture->pixels), offsetAcross}, decal->id);
    EXPECT_TRUE(isNew) << decal->id << " looks like " << other->second;
  }
}

// The paths are put together as in the game.
TEST(Pictures, EveryPictureThatARowNamesExists) {
  // rowId: of the row that names the picture
  const auto expect = [](const ResourceFolder& folder, const std::string& name, const std::string& rowId) {
    if (!name.empty()) {
      EXPECT_TRUE(Resources::Load<Texture>(folder + name)) << rowId << " names " << folder.pathRuntime << name;
    }
  };
  using Folder = ResourceDirectory;
  for (Row<DCaseName> row : Data_Common::CaseNames())
    expect(Folder::uiCases, "case_" + (row->imageID.empty() ? row->id : row->imageID), row->id);
  for (Row<DOfferPack> row : Data_Common::OfferPacks()) {
    expect(Folder::uiOfferPack, row->image, row->id);
    expect(Folder::uiOfferPack, row->extraImage, row->id);
    expect(row->carImage.starts_with("Hero") ? Folder::uiSeries : Folder::uiOfferPack, row->carImage, row->id);
  }
  for (Row<DCashPack> row : Data_Common::CashPacks()) expect(Folder::uiIAPIcons, row->id, row->id);
  for (Row<DGoldPack> row : Data_Common::GoldPacks()) expect(Folder::uiIAPIcons, row->id, row->id);
  for (auto row : Data_Cars::HeroCarsMovieInfo()) expect(Folder::uiMovieLogos, row->movieId, row->id);
  for (auto row : Data_Cars::decal())
    expect(Folder::vehicleDecal, row->overrideTexture.empty() ? row->id : row->overrideTexture, row->id);
  for (auto row : Data_Gameplay::Takedowns()) expect(Folder::uiTakedownTypeIcons, row->image, row->id);
  for (auto row : Data_Gameplay::OpponentCharacter()) {
    expect(Folder::uiOpponentAvatars, row->avatarImage, row->id);
    expect(Folder::uiTakedownTargetIcons, row->takedownHUDIcon, row->id);
  }
  for (auto row : Data_Gameplay::Challenges()) expect(Folder::uiLiveEvents, row->logoTextureName, row->id);
  for (auto row : Data_Events::ChainEvents()) {
    expect(Folder::uiLiveEvents, row->logoTextureName, row->id);
    expect(Folder::uiLiveEvents, row->thumbTextureName, row->id);
  }
  for (auto row : Data_Missions::MissionPanel()) expect(Folder::uiMissionsBackgrounds, row->bannerBG, row->id);
  for (auto row : Data_UI::Character()) expect(Folder::uiCharacterImages, row->id, row->id);
  for (const Rows<DRace>& races : {Data_Events::ChainEventRaces().As<DRace>(), Data_Gameplay::ChallengeRaces().As<DRace>(),
           Data_Gameplay::TrainingRaces().As<DRace>(), Data_Gameplay::VersusRaces().As<DRace>(),
           Data_Series::SeriesRaces().As<DRace>()})
    for (Row<DRace> row : races) expect(Folder::uiRaceLadder, row->levelImage, row->id);
}

TEST(Pictures, BadgesAndBackgroundsCanBeToldApart) {
  std::map<std::vector<uint32_t>, std::string> seen;  // paths of the pictures, by their pixels
  const auto expectNew = [&](const std::string& path) {
    const Ref<Texture> texture = Resources::Load<Texture>(path);
    if (!texture) {
      ADD_FAILURE() << path << " has no maker";
      return;
    }
    if (const auto deferred = texture.As<DeferredTexture>()) deferred->PaintNow();
    std::vector<uint32_t> pixels;
    for (int y = 0; y < texture->Height(); y += 4)
      for (int x = 0; x < texture->Width(); x += 4) pixels.push_back(texture->At(x, y));
    const auto [other, isNew] = seen.try_emplace(std::move(pixels), path);
    EXPECT_TRUE(isNew || other->second == path) << path << " looks like " << other->second;
  };
  for (Row<DStoryCharacter> character : Data_UI::Character())
    for (const std::string& badge : {character->badge, character->badgeBlack})
      if (!badge.empty()) expectNew("Textures/CharacterBadges/" + badge);
  for (Row<DMissionPanel> panel : Data_Missions::MissionPanel()) expectNew("Textures/Backgrounds/" + panel->dialogueBG);
  for (Row<DVersusLeague> league : Data_Gameplay::VersusLeagues())
    if (!league->panelBackground.empty()) expectNew("Textures/GameModes/" + league->panelBackground);
}
