// The hall in which the drivers of a versus race are introduced.
#include "game/data/sheets/cars/car.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/UserData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "tests/ServerAnswers.h"
#include "tests/toolkit/framework/Interface.h"
#include "tests/ui/ScreenSnapshot.h"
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
  void Show() { tab->VersusModule()->SetVisible(true, Transition::Instant); }
  Ref<VersusEnvironmentManager> Environment() {
    return tab->VersusModule()->object->Get<VersusEnvironmentManager>(Scope::Descendants);
  }
};

TEST_F(VersusHall, RivalsStayInThePictureAfterARotation) {
  Show();
  world::Play(5);
  const auto hall = Environment();
  // Where the floor below the car ends, from 0 to 1 of the picture's height. The hall is first shown in portrait.
  const float before = hall->GetHeightBelow(firstRival);
  // In portrait, the cars stand higher, since the drivers' cards need room below them.
  for (const auto& [width, height, expectedHeight] : {std::tuple(1920, 1080, .25f), {1080, 1920, .7f}}) {
    Screen::SetDeviceSize(width, height);
    world::Play(.5);
    EXPECT_NEAR(hall->GetHeightBelow(firstRival), expectedHeight, .1f) << width;
  }
  EXPECT_NEAR(hall->GetHeightBelow(firstRival), before, .01f);
}

TEST_F(VersusHall, ACancelledBuildLeavesNoCarBehind) {
  const auto carCount = [] { return SceneObject::AllInScenes<KovraEngine::Vehicles::Vehicle>(Inactive::Include).size(); };
  Show();
  world::Play(1);
  const auto hall = Environment();
  const size_t before = carCount();
  for (const int frames : {1, 3, 6}) {
    hall->StartRoutine(hall->BindVehicleAsync(firstRival, Data_Cars::car().civic()->GetDefaultSerializedDescriptor()));
    world::Frames(frames);
    hall->DestroyVehicles();
    world::Play(2);
    EXPECT_EQ(carCount(), before) << frames;
  }
}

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
  world::Play(1);
  EXPECT_TRUE(tab->IsFindingOpponents());
  tab->HandleBackButton();
  world::Play(1);
  EXPECT_FALSE(tab->IsFindingOpponents());
  EXPECT_FALSE(mission) << "the next versus race would count for the mission";
}

// The first tutorials only continue after the race, so the player can't cancel the search.
TEST_F(SearchForMission, NewPlayersCannotGoBack) {
  Show();
  world::Play(1);
  tab->HandleBackButton();
  world::Play(1);
  EXPECT_TRUE(tab->IsFindingOpponents());
  EXPECT_TRUE(mission);
}
