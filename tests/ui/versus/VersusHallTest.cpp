// The hall in which the drivers of a versus race are introduced.
#include "game/data/sheets/cars/car.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/UserTutorialData.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "tests/ui/versus/VersusPlayer.h"
#include "ui/home/HomeRaceModule.h"
#include "ui/versus/VersusEnvironmentManager.h"
#include "ui/versus/VersusLoadingModule.h"

using namespace engine;

// The race tab, with the hall in which the player waits for opponents.
struct VersusHall : VersusPlayer {
  static constexpr int firstRival = 1;  // index of the car; the player's is 0
  Ref<HomeRaceModule> tab;

  VersusHall() {
    Storage::User().ProgressData().currentGameMode = versus;
    tab = Create<HomeRaceModule>("home/HomeRaceModule");
  }
  void Show() {
    tab->VersusModule()->SetVisible(true, Transition::Instant);
    world::Play(1);
  }
  void GoBack() {
    tab->HandleBackButton();
    world::Play(1);
  }
  Ref<VersusEnvironmentManager> Environment() {
    return tab->VersusModule()->object->Get<VersusEnvironmentManager>(Scope::Descendants);
  }
};

TEST_F(VersusHall, RivalsStayInThePictureAfterARotation) {
  Show();
  world::Play(4);  // until the camera stands still
  // Returns where the floor below the car ends, as a fraction of the picture's height.
  const auto heightAfterRotation = [&](bool isPortrait) {
    SetPortrait(isPortrait);
    world::Play(.5);
    return Environment()->GetHeightBelow(firstRival);
  };
  const float initialHeight = Environment()->GetHeightBelow(firstRival);
  const float landscapeHeight = heightAfterRotation(/*isPortrait=*/false);
  const float portraitHeight = heightAfterRotation(/*isPortrait=*/true);
  EXPECT_NEAR(landscapeHeight, .25f, .1f);
  EXPECT_NEAR(portraitHeight, .7f, .1f) << "the drivers' cards need room below the cars";
  EXPECT_NEAR(portraitHeight, initialHeight, .01f);
}

TEST_F(VersusHall, ACancelledBuildLeavesNoCarBehind) {
  const auto countCars = [] { return SceneObject::AllInScenes<KovraEngine::Vehicles::Vehicle>(Inactive::Include).size(); };
  Show();
  const size_t countBefore = countCars();
  for (const int framesUntilCancelled : {1, 3, 6}) {  // the build takes several frames
    const auto hall = Environment();
    hall->StartRoutine(hall->BindVehicleAsync(firstRival, Data_Cars::car().civic()->GetDefaultSerializedDescriptor()));
    world::Frames(framesUntilCancelled);
    hall->DestroyVehicles();
    world::Play(2);
    EXPECT_EQ(countCars(), countBefore) << framesUntilCancelled;
  }
}

// ---- going back

// A player who searches for opponents because of a mission.
struct SearchForMission : VersusHall {
  Shared<MissionData>& mission = Storage::User().ProgressData().currentMission;
  SearchForMission() {
    mission = MakeShared<MissionData>(/*slot=*/1, DMission::GetMission("VersusMission_01"), /*seed=*/1, /*difficulty=*/0.f);
  }
};

TEST_F(SearchForMission, GoingBackCancelsTheSearchAndTheMission) {
  Storage::User().TutorialData().ForceSetAllTutorialProgressComplete();
  Show();
  EXPECT_TRUE(tab->IsFindingOpponents());
  GoBack();
  EXPECT_FALSE(tab->IsFindingOpponents());
  EXPECT_FALSE(mission) << "the next versus race would count for the mission";
}

// The first tutorials only continue after the race, so the player can't cancel the search.
TEST_F(SearchForMission, NewPlayersCannotGoBack) {
  Show();
  GoBack();
  EXPECT_TRUE(tab->IsFindingOpponents());
  EXPECT_TRUE(mission);
}
