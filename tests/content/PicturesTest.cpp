#include "data/cars/DPart.h"
#include "data/sheets/cars/Manufacturers.h"
#include "data/sheets/gameplay/VersusLeagues.h"
#include "engine/interface/Sprites.h"
#include "engine/render/Texture.h"
#include "engine/storage/Resources.h"
#include "tests/World.h"
using namespace engine;

// Of what the sheets name.
TEST(Pictures, ThereIsOneForEachPartMakerAndLeague) {
  using Type = DPart::ePartType;
  for (int type = int(Type::Front); type <= int(Type::Decal); ++type) {
    EXPECT_TRUE(Sprites::Find(DPart::GetIconOfPartType(Type(type)))) << type;
    for (Row<DPart> part : DPart::GetParts(Type(type)))
      EXPECT_TRUE(part->customiseBrand.empty() || Sprites::Find("Garage/customizeLogo_" + part->customiseBrand)) << part->id;
  }
  for (Row<DManufacturer> maker : Data_Cars::Manufacturers()) EXPECT_TRUE(Sprites::Find("Garage/manufacturerLogo_" + maker->id)) << maker->id;
  for (Row<DVersusLeague> league : Data_Gameplay::VersusLeagues())
    for (const char* path : {"Textures/TournamentTiers/", "Textures/TournamentTiersMask/"})
      for (const char* outline : {"", "-outline", "-Qd-outline"}) EXPECT_TRUE(Resources::Load<Texture>(path + league->icon + outline)) << league->id;
}
