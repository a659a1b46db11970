#include "data/cars/DPart.h"
#include "data/sheets/cars/Manufacturers.h"
#include "data/sheets/gameplay/VersusLeagues.h"
#include "data/sheets/missions/MissionPanel.h"
#include "data/sheets/ui/Character.h"
#include "data/sheets/upgrades/Powerups.h"
#include "engine/interface/Sprites.h"
#include "engine/render/Texture.h"
#include "engine/storage/Resources.h"
#include "tests/World.h"
using namespace engine;

// Of what the sheets name.
TEST(Pictures, ThereIsOneForEachPartPowerupMakerAndLeague) {
  using Type = DPart::ePartType;
  for (int type = int(Type::Front); type <= int(Type::Decal); ++type) {
    EXPECT_TRUE(Sprites::Find(DPart::GetIconOfPartType(Type(type)))) << type;
    for (Row<DPart> part : DPart::GetParts(Type(type)))
      EXPECT_TRUE(part->customiseBrand.empty() || Sprites::Find("Garage/customizeLogo_" + part->customiseBrand)) << part->id;
  }
  for (Row<DPowerup> powerup : Data_Upgrades::Powerups()) EXPECT_TRUE(Sprites::Find(powerup->GetIcon(DRewardable::IconType::Large))) << powerup->id;
  for (Row<DManufacturer> maker : Data_Cars::Manufacturers()) EXPECT_TRUE(Sprites::Find("Garage/manufacturerLogo_" + maker->id)) << maker->id;
  for (Row<DVersusLeague> league : Data_Gameplay::VersusLeagues())
    for (const char* path : {"Textures/TournamentTiers/", "Textures/TournamentTiersMask/"})
      for (const char* outline : {"", "-outline", "-Qd-outline"}) EXPECT_TRUE(Resources::Load<Texture>(path + league->icon + outline)) << league->id;
}

TEST(Pictures, BadgesSmokeAndLeaguesCanBeToldApart) {
  std::map<std::vector<uint32_t>, std::string> seen;   // by what is painted
  const auto isNew = [&](const std::string& path) {
    const Ref<Texture> texture = Resources::Load<Texture>(path);
    if (!texture) return ADD_FAILURE() << path << " is painted by nobody", void();
    std::vector<uint32_t> pixels;
    for (int y = 0; y < texture->Height(); y += 4) for (int x = 0; x < texture->Width(); x += 4) pixels.push_back(texture->At(x, y));
    const auto [same, added] = seen.try_emplace(std::move(pixels), path);
    EXPECT_EQ(same->second, path);
  };
  for (Row<DStoryCharacter> who : Data_UI::Character())
    for (const std::string& badge : {who->badge, who->badgeBlack}) if (!badge.empty()) isNew("Textures/CharacterBadges/" + badge);
  for (Row<DMissionPanel> panel : Data_Missions::MissionPanel()) isNew("Textures/Backgrounds/" + panel->dialogueBG);
  for (Row<DVersusLeague> league : Data_Gameplay::VersusLeagues()) if (!league->panelBackground.empty()) isNew("Textures/GameModes/" + league->panelBackground);
}
