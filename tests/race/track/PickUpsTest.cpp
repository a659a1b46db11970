// Items on the road that repair the car, start a boost or add time.
#include "engine/particles/ParticleSystem.h"
#include "engine/storage/Resources.h"
#include "game/race/track/Collectable.h"
#include "game/race/track/CollectableFX.h"
#include "game/race/track/ContextualTrackObject.h"
#include "tests/World.h"
#include "tests/race/SheetRace.h"
#include "tests/race/WholeRace.h"
#include "tests/race/track/SteadyDrive.h"

using namespace engine;
using namespace KovraEngine;

// A row of five items on the road.
struct RowOfItems : SteadyDrive {
  std::vector<Ref<Collectable>> items;
  RowOfItems() {
    const Ref<SceneObject> row = Add("Track/PickUps/trackPiece_LA_RVR_fork_A", {0, 0, 0});  // this piece has such a row
    world::Frames(5);
    items = row->All<Collectable>(Scope::Descendants, Inactive::Include);
  }
  void Take(size_t index) {
    player->object->Transform()->SetPosition(PositionOf(*items.at(index)));
    world::Frames(20);
  }
  // Gives the item another type and value, and takes it.
  void TakeAs(COLLECTABLE_TYPE type, float value, size_t index) {
    items.at(index)->collectableType = type;
    items.at(index)->value = value;
    Take(index);
  }
};

TEST(PickUps, RepairTheCar) {
  RowOfItems row;
  row.player->AddHealth(-50);
  const float health = row.player->HealthP();
  row.TakeAs(COLLECTABLE_TYPE::Health, /*value=*/20, /*index=*/0);
  EXPECT_GT(row.player->HealthP(), health);
}

TEST(PickUps, StartABoostAndNeverReduceIt) {
  RowOfItems row;
  row.Handling().ResetBoostMeter();
  row.TakeAs(COLLECTABLE_TYPE::Boost, /*value=*/1, /*index=*/0);
  EXPECT_TRUE(row.Handling().IsBoosting());
  row.Handling().EndBoost({.resetMeter = true});
  row.Handling().RefillBoost(.8f);  // more than the next item is worth
  row.TakeAs(COLLECTABLE_TYPE::Boost, /*value=*/.25f, /*index=*/1);
  EXPECT_GT(row.Handling().BoostLeftTimer(), .6f) << "a small item has reduced the boost";
}

TEST(PickUps, AddTimeButOnlyForThePlayer) {
  RowOfItems row;
  row.AddRival("civic", PositionOf(*row.items.at(2)), {.isTarget = false});  // stands on the item, but doesn't take it
  world::Frames(20);
  const float timeLeft = row.race->TimeLeft();
  row.TakeAs(COLLECTABLE_TYPE::Time, /*value=*/3, /*index=*/2);
  EXPECT_NEAR(row.race->TimeLeft(), timeLeft + 3, .5f);
}

TEST(PickUps, ACompleteRowRevealsTheBonus) {
  for (const bool isComplete : {true, false}) {
    SCOPED_TRACE(isComplete);
    Reset();
    RowOfItems row;
    ASSERT_EQ(row.items.size(), 5u);
    const Collectable& bonus = *row.items.back();
    EXPECT_FALSE(bonus.object->IsSwitchedOn());
    EXPECT_GT(bonus.value, row.items.front()->value);
    constexpr size_t bonusIndex = 4;
    const size_t firstTaken = isComplete ? 0 : 1;  // an incomplete row: without the first item
    for (size_t i = firstTaken; i < bonusIndex; ++i) {
      row.Take(i);
      EXPECT_FALSE(row.items[i]->object->IsActive()) << i;
    }
    EXPECT_EQ(bonus.object->IsSwitchedOn(), isComplete);
  }
}

TEST(PickUps, TheCarGlowsInTheirColor) {
  WholeRace session({.rivals = 0});
  session.Start();
  const Ref<ParticleSystem> light = SceneObject::AllInScenes<CollectableFX>().at(0)->particles;
  for (const char* name : {"repair", "boostBonus"}) {
    const Ref<Collectable> pickUp =
        Resources::Load<SceneObject>(std::string("Track/PickUp/") + name)->Copy(session.race->Level()->object)->Get<Collectable>();
    pickUp->object->Transform()->SetPosition(PositionOf(session.Player()));
    EXPECT_EQ(light->Count(), 0);
    world::Play(.3);
    EXPECT_GT(light->Count(), 0) << name;
    EXPECT_EQ(light->settings.color, pickUp->fxColor) << name;
    world::Play(2);
  }
}

TEST(PickUps, RepairsAndTimeAppearOnlyInRunsThatNeedThem) {
  const struct {
    const char* race;
    bool hasRepairs;
    bool hasTime;
  } cases[] = {
      {.race = "Daily_Distance_Race01", .hasRepairs = true, .hasTime = true},
      {.race = "HeroEscort_Round_05_Race16", .hasRepairs = true, .hasTime = false},
      {.race = "Daily_Takedown_Race01", .hasRepairs = false, .hasTime = false},
      {.race = "LadderEvent01_Race03", .hasRepairs = false, .hasTime = false},
  };
  // These pieces have a place for repairs, or for time.
  constexpr const char* pieceWithRepairs = "crest_A";
  constexpr const char* pieceWithTime = "jump_A";
  for (const auto& [race, hasRepairs, hasTime] : cases) {
    const auto hasItemsOn = [&](const char* piece) {
      return Resources::Load<SceneObject>(std::string("Track/PickUps/trackPiece_LA_RVR_") + piece)
          ->Get<ContextualTrackObject>(Scope::Descendants, Inactive::Include)
          ->GetActiveByRace(&SheetRace::Named(race));
    };
    EXPECT_EQ(hasItemsOn(pieceWithRepairs), hasRepairs) << race;
    EXPECT_EQ(hasItemsOn(pieceWithTime), hasTime) << race;
  }
}
