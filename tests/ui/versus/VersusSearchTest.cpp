#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/common/ServerCalls.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ServerSettings.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "tests/RefusingServer.h"
#include "tests/ServerAnswers.h"
#include "tests/UnsentResults.h"
#include "tests/VisibleGraphics.h"
#include "tests/ui/ScreenSnapshot.h"
#include "tests/ui/home/WholeHome.h"
#include "toolkit/framework/MessagePopup.h"
#include "ui/home/Header.h"
#include "ui/home/HomeRaceModule.h"
#include "ui/versus/RaceListVersusPanel.h"
#include "ui/versus/VersusLoadingModule.h"

using namespace engine;

static Ref<UI::Popups::MessagePopup> OpenMessage() {
  return UIPopupManager::Instance()->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message);
}

// The page of the opponent search, without the home screen. The result of the player's last race hasn't been reported yet. The
// search reports it first, and the server's answer reloads the profile.
struct VersusSearch : Interface {
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
  Ref<SceneObject> hall;

  VersusSearch() {
    SignIn();
    AwaitSuccess([](auto answer) { Storage::User().GarageData().AddMissingDefaultCar(Data_Cars::car().civic(), answer); });
    Storage::User().ProgressData().currentGameMode = versus;
    versus->GetInfo()->SetInitialVersusRace();
    versus->SetAsCurrent(/*race=*/nullptr);  // selects the race that SetInitialVersusRace has drawn
    StoreUnsentResults(UnsentResults("last"));
    hall = Templates::Make("versus/VersusLoadingModule", root->Child("Canvas"));
  }
  void Show(bool isVisible) { hall->Get<UIModule>()->SetVisible(isVisible, Transition::Instant); }
  const std::vector<Owned<SceneObject>>& Cards() const { return hall->FindDescendant("OpponentItemsContainer")->Children(); }
  auto CountIntroducedDrivers() const {
    return std::ranges::count_if(Cards(), [](auto& card) { return card->IsSwitchedOn(); });
  }
};

TEST_F(VersusSearch, CanBeCancelledOrRepeatedWithoutOpponents) {
  const int usualCount = std::exchange(versus->numberOfOpponents, 0);
  const auto searchInVain = [&] {
    Show(true);
    ASSERT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
    world::Play(1);
  };
  searchInVain();
  OpenMessage()->OnCancelPressed();
  world::Play(1);
  EXPECT_FALSE(hall->Get<UIModule>()->IsVisible());
  searchInVain();
  versus->numberOfOpponents = usualCount;
  OpenMessage()->OnConfirmPressed();  // searches again
  EXPECT_TRUE(world::Await([&] { return CountIntroducedDrivers() > 0; }));
}

TEST_F(VersusSearch, ShowsTheLeagueAndTheAvatars) {
  Show(true);
  ASSERT_TRUE(world::Await([&] { return CountIntroducedDrivers() > 0; }));
  EXPECT_EQ(hall->FindDescendant("LeagueTierIcon/Icon")->Get<RawImage>()->GetTexture()->name, "league/1");
  for (auto& card : Cards()) EXPECT_TRUE(!card->IsSwitchedOn() || AvatarIn(card->Transform()->object));
}

TEST_F(VersusSearch, ATouchIntroducesAllDriversAtOnce) {
  Show(true);
  ASSERT_TRUE(world::Await([&] { return CountIntroducedDrivers() == 1; }));
  Tap({540, 900});
  world::Play(.2);
  EXPECT_EQ(CountIntroducedDrivers(), 3);
}

TEST_F(VersusSearch, LeavesNoCardsAndCarsBehind) {
  const auto cars = [] { return SceneObject::AllInScenes<KovraEngine::Vehicles::Vehicle>().size(); };
  Show(true);
  ASSERT_TRUE(world::Await([&] { return std::ranges::count(Texts(hall), "Loading race...") == 1; }));
  EXPECT_GT(cars(), 0u);
  Show(false);
  world::Frames();
  EXPECT_EQ(CountIntroducedDrivers(), 0);
  EXPECT_EQ(cars(), 0);
}

// ---- from the home screen

// The whole home screen, on which a player with a car searches for opponents.
struct SearchFromHome : WholeHome {
  SearchFromHome() {
    AwaitSuccess([](auto answer) { Storage::User().GarageData().AddMissingDefaultCar(Data_Cars::car().civic(), answer); });
    Open();
    UIPopupManager::CloseAllActivePopups();
    world::Play(1);
  }
  static void Search() {
    for (const char* step : {"RaceButton", "car-item", "ButtonRace"}) Press(step);
  }
  Ref<SceneObject> Hall() const { return home->RaceModule()->VersusModule()->object; }
  bool IsRaceLoading() const { return std::ranges::count(Texts(Hall()), "Loading race...") == 1; }
  // Waits until all drivers have been introduced. Returns false if that doesn't happen.
  bool AwaitIntroductions() const {
    return world::Await([&] { return IsRaceLoading(); });
  }
};

TEST_F(SearchFromHome, ASoundIntroducesTheDrivers) {
  Search();
  EXPECT_TRUE(world::Await([&] { return Data_Audio::sounds().UIVersusLoader()->IsPlaying() || IsRaceLoading(); }));
  EXPECT_FALSE(IsRaceLoading()) << "all drivers were introduced without a sound";
}

TEST_F(SearchFromHome, HidesHeaderAndNavigation) {
  Search();
  EXPECT_TRUE(home->RaceModule()->IsFindingOpponents());
  EXPECT_FALSE(UI::Header::IsInfoPanelVisible());
  EXPECT_FALSE(home->mainNav->object->IsActive());
}

TEST_F(SearchFromHome, GoingBackRestoresTheRaceTab) {
  const auto searchAndGoBack = [&](bool withKey) {
    Search();
    if (withKey) PressEscape();
    else Press("BackButton");
    world::Play(1);
  };
  for (const Vector2& size : {landscapeScreen, portraitScreen}) {
    RotateTo(size);
    searchAndGoBack(/*withKey=*/false);  // after the first search, the car is no longer marked as new
    const ScreenSnapshot before = TakeSnapshot();
    for (const bool withKey : {false, true}) {
      searchAndGoBack(withKey);
      EXPECT_EQ(before.DifferencesFrom(TakeSnapshot()), "") << size.x << (withKey ? " key" : " button");
    }
  }
}

// Returns the texts and the names of the pictures that can be seen in the window.
static std::set<std::string> VisibleParts(Ref<SceneObject> object) {
  std::set<std::string> parts;
  ForEachVisible(RectOf(*object), [&](Graphic& part, const Box&) {
    if (const auto* label = dynamic_cast<TextLabel*>(&part)) parts.insert(label->Text());
    else if (const auto* picture = dynamic_cast<RawImage*>(&part)) parts.insert(picture->object->name);
  });
  return parts;
}

// Returns how many cars stand well within the picture of a camera, not only at its edge.
static int CountVisibleCars() {
  constexpr float margin = .1f;  // width of the edge, as a share of the picture
  int count = 0;
  for (auto& camera : SceneObject::AllInScenes<Camera>())
    for (auto& car : SceneObject::AllInScenes<KovraEngine::Vehicles::Vehicle>()) {
      const Vector3 position = camera->WorldToViewport(car->object->Transform()->Position());
      const auto isInside = [](float coordinate) { return coordinate > margin && coordinate < 1 - margin; };
      if (isInside(position.x) && isInside(position.y)) ++count;
    }
  return count;
}

TEST_F(SearchFromHome, ShowsAllDrivers) {
  for (const bool isPortrait : {true, false}) {
    RotateTo(isPortrait ? portraitScreen : landscapeScreen);
    Search();
    ASSERT_TRUE(AwaitIntroductions());
    std::set<std::string> expected{"YOU"};
    if (isPortrait) expected.insert("CarImage");  // the player's car is a picture
    for (auto& rival : Data_Gameplay::Versus().Versus_4p()->GetInfo()->Opponents()) {
      expected.insert(rival->UserName());
      if (isPortrait) expected.insert(rival->Car()->GetModelAndManufacturer({.boldModel = true}));
      EXPECT_THAT(Texts(Hall()), testing::Contains(std::to_string(rival->CarPI())));
    }
    EXPECT_THAT(VisibleParts(Hall()), testing::IsSupersetOf(expected)) << "portrait: " << isPortrait;
    EXPECT_EQ(CountVisibleCars(), isPortrait ? 3 : 4);
    if (isPortrait) Press("BackButton");
  }
}

TEST_F(SearchFromHome, CannotBeCancelledOnceTheRaceIsLoading) {
  Search();
  ASSERT_TRUE(AwaitIntroductions());
  EXPECT_TRUE(world::Await([&] { return !Hall()->FindDescendant("BackButton")->IsActive(); }));
  PressEscape();
  EXPECT_TRUE(home->RaceModule()->IsFindingOpponents());
}

TEST_F(SearchFromHome, RivalsDriveInEvenAfterARotation) {
  using KovraEngine::Vehicles::Vehicle;
  Search();
  RotateTo(portraitScreen);
  constexpr float minDistance = 3;  // m; a car that is further away from its final position is still driving in
  const auto isAnyCarDrivingIn = [] {
    return std::ranges::any_of(SceneObject::AllInScenes<Vehicle>(),
        [](auto& car) { return Magnitude(car->object->Parent()->Transform()->LocalPosition()) > minDistance; });
  };
  bool hasCarDrivenIn = false;
  EXPECT_TRUE(world::Await([&] {
    hasCarDrivenIn = isAnyCarDrivingIn();
    return hasCarDrivenIn || IsRaceLoading();
  }));
  EXPECT_TRUE(hasCarDrivenIn);
}

// The card of the previous league has no race button, so the panel has to scroll to the new league.
TEST_F(SearchFromHome, ARotationDuringAChangeOfLeagueLeadsToTheNewLeague) {
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
  const Shared<VersusInfo> info = versus->GetInfo();
  const auto panel = home->object->Get<UI::Home::RaceListVersusPanel>(Scope::Descendants);
  // The second league begins at 800 points.
  info->ParseServerData(Value::Map{{"league", versus->leagues[0]->id}, {"score", 750}});
  info->UpdateRaceEndVersusData(Value::Map{{"league", versus->leagues[1]->id}, {"score", 850}, {"change", 100}});
  panel->Initialize();
  ASSERT_TRUE(world::Await([&] { return !info->ScoreChange(); }));
  RotateTo(portraitScreen);
  world::Play(2);
  EXPECT_TRUE(panel->GetCurrentVersusLeagueItem()->RaceButton()->object->IsActive());
  EXPECT_FALSE(screens->IsInputLocked());
}

TEST_F(SearchFromHome, TheSearchContinuesAfterAnErrorMessage) {
  RefusingServer refusing;
  const std::string addressWithoutServer = "http://127.0.0.1:1";
  for (const std::string& address : {refusing.Address(), addressWithoutServer}) {
    Storage::ServerSettings().SetServerURL(address + "/");
    Search();
    ASSERT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); })) << address;
    world::Play(1);
    Storage::ServerSettings().SetServerURL("");  // the game's own server
    OpenMessage()->OnConfirmPressed();
    EXPECT_TRUE(AwaitIntroductions()) << address;
    Press("BackButton");
  }
}

TEST_F(SearchFromHome, TheRetryQuestionWaitsForAnOpenMessage) {
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
  versus->numberOfOpponents = 0;
  Search();
  const Row<DServerCall> search = Data_Common::ServerCalls().raceGetOpponents_Versus();
  ASSERT_TRUE(world::Await([&] { return IsCallRunning(search); }));
  const auto otherMessage = UI::Popups::MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Store_NoInternet(), {});
  world::Play(3);
  EXPECT_FALSE(IsCallRunning(search));
  otherMessage->OnConfirmPressed();
  EXPECT_TRUE(world::Await([&] { return !otherMessage && popups->IsPopupOpen(UIPopupType::Message); }))
      << "the question follows once the message is closed";
}

// ---- failures after which the player returns to the races

struct FailingSearch : SearchFromHome {
  RefusingServer refusing;
  void RefuseCalls() const { Storage::ServerSettings().SetServerURL(refusing.Address() + "/"); }
  void DeclineRetry() {
    ASSERT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
    world::Play(1);
    OpenMessage()->OnCancelPressed();
    world::Play(1);
  }
  void ExpectRaceTab() {
    EXPECT_FALSE(home->RaceModule()->IsFindingOpponents());
    EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::Message));
    EXPECT_TRUE(UI::Header::IsInfoPanelVisible());
    EXPECT_TRUE(home->mainNav->object->IsActive());
  }
};

TEST_F(FailingSearch, TheRaceDoesNotStart) {
  Search();
  ASSERT_TRUE(AwaitIntroductions());
  RefuseCalls();
  DeclineRetry();
  ExpectRaceTab();
}

TEST_F(FailingSearch, TheLastResultIsRefused) {
  StoreUnsentResults(UnsentResults("last"));
  RefuseCalls();
  Search();
  DeclineRetry();
  ExpectRaceTab();
}
