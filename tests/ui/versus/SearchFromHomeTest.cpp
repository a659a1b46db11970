// The search for the opponents of a versus race, as players see it: on the race tab of the home screen.
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/server/ServerSettings.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "tests/RefusingServer.h"
#include "tests/UnsentResults.h"
#include "tests/ui/ScreenSnapshot.h"
#include "tests/ui/home/WholeHome.h"
#include "toolkit/framework/MessagePopup.h"
#include "ui/home/Header.h"
#include "ui/home/HomeRaceModule.h"
#include "ui/versus/VersusLoadingModule.h"

using namespace engine;
using KovraEngine::Vehicles::Vehicle;
using UI::Popups::MessagePopup;

namespace {

struct SearchFromHome : WholeHome {
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();

  SearchFromHome() {
    AddCar(Data_Cars::car().civic());
    OpenWithoutPopups();
  }
  static void Search() {
    Press("RaceButton");
    Press("car-item");    // a car in the garage
    Press("ButtonRace");  // on the page of this car
  }
  static void GoBack() {
    Press("BackButton");
    world::Play(1);  // until header and navigation have returned
  }
  Ref<SceneObject> Page() const { return home->RaceModule()->VersusModule()->object; }
  bool IsSearchOpen() const { return home->RaceModule()->IsFindingOpponents(); }

  // The race begins to load once all drivers have been introduced.
  bool IsRaceLoading() const { return std::ranges::count(Texts(Page()), "Loading race...") == 1; }
  bool AwaitIntroductions() const {
    return world::Await([&] { return IsRaceLoading(); });
  }

  // Waits for a message, and returns it once it can be answered.
  Ref<MessagePopup> AwaitMessage() const {
    EXPECT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
    world::Play(1);
    return popups->GetPopupInstance<MessagePopup>(UIPopupType::Message);
  }
};

TEST_F(SearchFromHome, HidesHeaderAndNavigation) {
  Search();
  EXPECT_TRUE(IsSearchOpen());
  EXPECT_FALSE(UI::Header::IsInfoPanelVisible());
  EXPECT_FALSE(home->mainNav->object->IsActive());
}

TEST_F(SearchFromHome, GoingBackRestoresTheRaceTab) {
  for (const Vector2& size : {landscapeScreen, portraitScreen}) {
    SCOPED_TRACE(size.x);
    RotateTo(size);
    Search();  // removes the mark for new cars, which would otherwise change the snapshot
    GoBack();
    const ScreenSnapshot raceTab = TakeSnapshot();

    Search();
    GoBack();
    EXPECT_EQ(raceTab.DifferencesFrom(TakeSnapshot()), "") << "after the button";

    Search();
    PressEscape();
    world::Play(1);
    EXPECT_EQ(raceTab.DifferencesFrom(TakeSnapshot()), "") << "after the key";
  }
}

TEST_F(SearchFromHome, CannotBeCancelledOnceTheRaceIsLoading) {
  Search();
  ASSERT_TRUE(AwaitIntroductions());
  EXPECT_TRUE(world::Await([&] { return !Page()->FindDescendant("BackButton")->IsActive(); }));
  PressEscape();
  EXPECT_TRUE(IsSearchOpen());
}

// ---- the introduction of the drivers

// Returns the texts and the names of the pictures that can be seen in the window.
std::set<std::string> VisibleParts(Ref<SceneObject> object) {
  std::set<std::string> parts;
  ForEachVisible(RectOf(*object), [&](Graphic& part, const Box&) {
    if (const auto* label = dynamic_cast<TextLabel*>(&part)) parts.insert(label->Text());
    else if (const auto* picture = dynamic_cast<RawImage*>(&part)) parts.insert(picture->object->name);
  });
  return parts;
}

// Returns how many cars stand well within the picture of a camera, not only at its edge.
int CountVisibleCars() {
  constexpr float margin = .1f;  // width of the edge, as a fraction of the picture
  const auto isWellInside = [](float coordinate) { return coordinate > margin && coordinate < 1 - margin; };
  int count = 0;
  for (auto& camera : SceneObject::AllInScenes<Camera>())
    for (auto& car : SceneObject::AllInScenes<Vehicle>()) {
      const Vector3 position = camera->WorldToViewport(car->object->Transform()->Position());
      if (isWellInside(position.x) && isWellInside(position.y)) ++count;
    }
  return count;
}

TEST_F(SearchFromHome, ShowsAllDriversInPortrait) {
  RotateTo(portraitScreen);
  Search();
  ASSERT_TRUE(AwaitIntroductions());
  const std::set<std::string> visible = VisibleParts(Page());
  EXPECT_THAT(visible, testing::IsSupersetOf({"YOU", "CarImage"}));
  for (auto& rival : versus->GetInfo()->Opponents()) {
    EXPECT_THAT(visible, testing::Contains(rival->UserName()));
    EXPECT_THAT(visible, testing::Contains(rival->Car()->GetModelAndManufacturer({.boldModel = true})));
    EXPECT_THAT(Texts(Page()), testing::Contains(std::to_string(rival->CarPI())));
  }
  EXPECT_EQ(CountVisibleCars(), 3) << "the player's car is a picture";
}

TEST_F(SearchFromHome, ShowsAllDriversInLandscape) {
  RotateTo(portraitScreen);  // the layout changes only if the screen turns
  RotateTo(landscapeScreen);
  Search();
  ASSERT_TRUE(AwaitIntroductions());
  const std::set<std::string> visible = VisibleParts(Page());
  EXPECT_THAT(visible, testing::Contains("YOU"));
  for (auto& rival : versus->GetInfo()->Opponents()) {
    EXPECT_THAT(visible, testing::Contains(rival->UserName()));
    EXPECT_THAT(Texts(Page()), testing::Contains(std::to_string(rival->CarPI())));
  }
  EXPECT_EQ(CountVisibleCars(), 4);
}

TEST_F(SearchFromHome, ASoundIntroducesTheDrivers) {
  Search();
  EXPECT_TRUE(world::Await([&] { return Data_Audio::sounds().UIVersusLoader()->IsPlaying() || IsRaceLoading(); }));
  EXPECT_FALSE(IsRaceLoading()) << "all drivers were introduced without a sound";
}

TEST_F(SearchFromHome, RivalsDriveInEvenAfterARotation) {
  Search();
  RotateTo(portraitScreen);
  const auto isDrivingIn = [](const Ref<Vehicle>& car) {
    constexpr float minDistance = 3;  // m from the car to its final position
    return Magnitude(car->object->Parent()->Transform()->LocalPosition()) > minDistance;
  };
  EXPECT_TRUE(
      world::Await([&] { return std::ranges::any_of(SceneObject::AllInScenes<Vehicle>(), isDrivingIn) || IsRaceLoading(); }));
  EXPECT_FALSE(IsRaceLoading()) << "the cars have appeared at their final positions";
}

// ---- failures

TEST_F(SearchFromHome, ContinuesAfterAnErrorMessage) {
  RefusingServer refusing;
  const std::string addressWithoutServer = "http://127.0.0.1:1";
  for (const std::string& address : {refusing.Address(), addressWithoutServer}) {
    Storage::ServerSettings().SetServerURL(address + "/");
    Search();
    const Ref<MessagePopup> message = AwaitMessage();
    ASSERT_TRUE(message) << address;
    Storage::ServerSettings().SetServerURL("");  // the game's own server
    message->OnConfirmPressed();
    EXPECT_TRUE(AwaitIntroductions()) << address;
    GoBack();
  }
}

TEST_F(SearchFromHome, AsksWhetherToRetryAfterAnOpenMessage) {
  versus->numberOfOpponents = 0;
  Search();
  const Row<DServerCall> search = Data_Common::ServerCalls().raceGetOpponents_Versus();
  ASSERT_TRUE(world::Await([&] { return IsCallRunning(search); }));
  const auto otherMessage = MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Store_NoInternet(), {});
  world::Play(3);
  EXPECT_FALSE(IsCallRunning(search));
  otherMessage->OnConfirmPressed();
  EXPECT_TRUE(world::Await([&] { return !otherMessage && popups->IsPopupOpen(UIPopupType::Message); }))
      << "the question doesn't follow";
}

// A player who decides not to try again when the server refuses a call.
struct FailingSearch : SearchFromHome {
  RefusingServer refusing;
  void RefuseCalls() const { Storage::ServerSettings().SetServerURL(refusing.Address() + "/"); }
  void DeclineRetry() {
    const Ref<MessagePopup> question = AwaitMessage();
    ASSERT_TRUE(question);
    question->OnCancelPressed();
    world::Play(1);
  }
  void ExpectRaceTab() {
    EXPECT_FALSE(IsSearchOpen());
    EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::Message));
    EXPECT_TRUE(UI::Header::IsInfoPanelVisible());
    EXPECT_TRUE(home->mainNav->object->IsActive());
  }
};

TEST_F(FailingSearch, EndsOnTheRaceTabIfTheRaceDoesNotStart) {
  Search();
  ASSERT_TRUE(AwaitIntroductions());
  RefuseCalls();
  DeclineRetry();
  ExpectRaceTab();
}

TEST_F(FailingSearch, EndsOnTheRaceTabIfTheLastResultIsRefused) {
  StoreUnsentResults(UnsentResults("last"));
  RefuseCalls();
  Search();
  DeclineRetry();
  ExpectRaceTab();
}

}  // namespace
