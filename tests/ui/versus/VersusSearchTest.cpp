#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/gameplay/Versus.h"
#include "game/data/sheets/ui/MessagePopup.h"
#include "game/meta/versus/VersusInfo.h"
#include "game/profile/UserData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ServerSettings.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "tests/HttpServer.h"
#include "tests/ServerAnswers.h"
#include "tests/VisibleGraphics.h"
#include "tests/ui/ScreenSnapshot.h"
#include "tests/ui/home/WholeHome.h"
#include "toolkit/framework/MessagePopup.h"
#include "ui/home/Header.h"
#include "ui/home/HomeRaceModule.h"
#include "ui/versus/RaceListVersusPanel.h"

using namespace engine;

// The hall of a player with a car, whose last result is sent only now. The server responds with the whole profile.
struct VersusSearch : Interface {
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
  Ref<SceneObject> hall;

  VersusSearch() {
    SignIn();
    AwaitAnswer([](auto answer) { Storage::User().GarageData().AddMissingDefaultCar(Data_Cars::car().civic(), answer); });
    Storage::User().ProgressData().currentGameMode = versus;
    versus->GetInfo()->SetInitialVersusRace();
    versus->SetAsCurrent(nullptr);
    Storage::Set("raceSettlement",
        WriteJson(
            Value::Map{{"user", Storage::User().UserID()}, {"call", "raceEnd"}, {"results", Value::Map{{"raceID", "last"}}}}));
    hall = Templates::Make("versus/VersusLoadingModule", root->Child("Canvas"));
  }
  void Show(bool isVisible) { hall->Get<UIModule>()->SetVisible(isVisible, Transition::Instant); }
  decltype(auto) Cards() const { return hall->FindDescendant("OpponentItemsContainer")->Children(); }
  auto IntroducedDrivers() const {  // number of drivers introduced so far
    return std::ranges::count_if(Cards(), [](auto& card) { return card->IsSwitchedOn(); });
  }
};

TEST_F(VersusSearch, CanBeCancelledOrRepeatedWithoutOpponents) {
  const int opponentCount = std::exchange(versus->numberOfOpponents, 0);
  const auto searchInVain = [&] {
    Show(true);
    ASSERT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
    world::Play(1);
  };
  searchInVain();
  popups->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message)->OnCancelPressed();
  world::Play(1);
  EXPECT_FALSE(hall->Get<UIModule>()->IsVisible());
  searchInVain();
  versus->numberOfOpponents = opponentCount;
  popups->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message)->OnConfirmPressed();  // to search again
  EXPECT_TRUE(world::Await([&] { return IntroducedDrivers() > 0; }));
}

TEST_F(VersusSearch, ATouchIntroducesAllDriversAtOnce) {
  Show(true);
  EXPECT_TRUE(world::Await([&] { return IntroducedDrivers() > 0; }));
  EXPECT_EQ(hall->FindDescendant("LeagueTierIcon/Icon")->Get<RawImage>()->GetTexture()->name, "league/1");
  const auto first = IntroducedDrivers();
  for (auto& card : Cards()) EXPECT_TRUE(!card->IsSwitchedOn() || AvatarIn(card->Transform()->object));
  Tap({540, 900});
  world::Play(.2);
  EXPECT_EQ(IntroducedDrivers(), 3 * first);
  const auto cars = [] { return SceneObject::AllInScenes<KovraEngine::Vehicles::Vehicle>().size(); };
  EXPECT_GT(cars(), 0u);
  EXPECT_TRUE(world::Await([&] { return std::ranges::count(Texts(hall), "Loading race...") == 1; }));
  Show(false);
  world::Frames();
  EXPECT_EQ(IntroducedDrivers(), 0) << "the next search begins without cards";
  EXPECT_EQ(cars(), 0) << "the next search begins without cars";
}

// ---- from the home screen

struct RefusingServer : HttpServer {
  RefusingServer() {
    Put("/.*", [](const httplib::Request&, httplib::Response& reply) { reply.set_content(R"({"error": 700})", "text/plain"); });
    Start();
  }
  void Use() { Storage::ServerSettings().SetServerURL(Address() + "/"); }
};

// The home screen of a player with a car, who searches for opponents.
struct VersusHall : WholeHome {
  VersusHall() {
    AwaitAnswer([](auto answer) { Storage::User().GarageData().AddMissingDefaultCar(Data_Cars::car().civic(), answer); });
    Open();
    UIPopupManager::CloseAllActivePopups();
    world::Play(1);
  }
  static void Search() {
    for (const char* step : {"RaceButton", "car-item", "ButtonRace"}) Press(step);
  }
  bool HasFoundRivals() const {  // all drivers have been introduced
    const Ref<SceneObject> hall = home->RaceModule()->VersusModule()->object;
    bool wasSoundPlayed = false;
    const bool areAllIntroduced = world::Await([&] {
      wasSoundPlayed |= Data_Audio::sounds().UIVersusLoader()->IsPlaying();
      return std::ranges::count(Texts(hall), "Loading race...") == 1;
    });
    EXPECT_TRUE(wasSoundPlayed || !areAllIntroduced);
    return areAllIntroduced;
  }
};

TEST_F(VersusHall, GoingBackRestoresTheRaceTab) {
  ScreenSnapshot before;
  for (const std::string way : {"", "key", "cross", "upright", "upright key"}) {
    if (way == "upright") RotateTo(1080, 1920);
    Search();
    EXPECT_TRUE(home->RaceModule()->IsFindingOpponents());
    EXPECT_FALSE(UI::Header::IsInfoPanelVisible()) << "header and navigation are hidden during the search";
    EXPECT_FALSE(home->mainNav->object->IsActive()) << "header and navigation are hidden during the search";
    if (way.ends_with("key")) PressEscape();
    else Press("BackButton");
    world::Play(1);
    if (way.empty() || way == "upright") before = TakeSnapshot();  // the car is no longer marked as new from then on
    else EXPECT_EQ(before.DifferencesFrom(TakeSnapshot()), "") << way;
  }
}

TEST_F(VersusHall, ShowsAllDrivers) {
  for (const auto& [width, height] : {std::pair(1080, 1920), {1920, 1080}}) {
    RotateTo(width, height);
    Search();
    const Ref<SceneObject> hall = home->RaceModule()->VersusModule()->object;
    ASSERT_TRUE(HasFoundRivals());
    std::set<std::string> seen, drivers{"YOU"};
    ForEachVisible(RectOf(*hall), {{0, 0}, {float(width), float(height)}}, [&](Graphic& part, const Box&) {
      if (const auto* label = dynamic_cast<TextLabel*>(&part)) seen.insert(label->Text());
      else if (const auto* picture = dynamic_cast<RawImage*>(&part)) seen.insert(picture->object->name);
    });
    if (height > width) drivers.insert("CarImage");
    for (auto& rival : Data_Gameplay::Versus().Versus_4p()->GetInfo()->Opponents()) {
      drivers.insert(rival->UserName());
      EXPECT_THAT(Texts(hall), testing::Contains(std::to_string(rival->CarPI())));
      if (height > width) drivers.insert(rival->Car()->GetModelAndManufacturer({.boldModel = true}));
    }
    EXPECT_THAT(seen, testing::IsSupersetOf(drivers)) << width;
    int inPicture = 0;
    for (auto& camera : SceneObject::AllInScenes<Camera>())
      for (auto& car : SceneObject::AllInScenes<KovraEngine::Vehicles::Vehicle>()) {
        const Vector3 at = camera->WorldToViewport(car->object->Transform()->Position());
        if (at.x > .1f && at.x < .9f && at.y > .1f && at.y < .9f) ++inPicture;
      }
    EXPECT_EQ(inPicture, height > width ? 3 : 4) << "number of visible cars; in portrait the player's car is a picture";
    if (height > width) Press("BackButton");
  }
  const Ref<SceneObject> back = home->RaceModule()->VersusModule()->object->FindDescendant("BackButton");
  EXPECT_TRUE(world::Await([&] { return !back->IsActive(); }));
  PressEscape();
  EXPECT_TRUE(home->RaceModule()->IsFindingOpponents()) << "a loading race can't be cancelled";
}

TEST_F(VersusHall, RivalsDriveInEvenAfterARotation) {
  using KovraEngine::Vehicles::Vehicle;
  Search();
  RotateTo(1080, 1920);
  float maxDistance = 0;  // m; largest distance of a visible car from its final position
  const auto look = [&] {
    for (auto& car : SceneObject::AllInScenes<Vehicle>())
      maxDistance = std::max(maxDistance, Magnitude(car->object->Parent()->Transform()->LocalPosition()));
    return maxDistance > 3;
  };
  EXPECT_TRUE(world::Await(
      [&] { return look() || std::ranges::count(Texts(home->RaceModule()->VersusModule()->object), "Loading race...") == 1; }));
  EXPECT_GT(maxDistance, 3) << "the cars drive in";
}

// The card of the previous league has no race button, so the panel has to scroll to the new league.
TEST_F(VersusHall, ARotationDuringAChangeOfLeagueLeadsToTheNewLeague) {
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
  const Shared<VersusInfo> info = versus->GetInfo();
  const auto panel = home->object->Get<UI::Home::RaceListVersusPanel>(Scope::Descendants);
  info->ParseServerData(Value::Map{{"league", versus->leagues[0]->id}, {"score", 750}});
  info->UpdateRaceEndVersusData(Value::Map{{"league", versus->leagues[1]->id}, {"score", 850}, {"change", 100}});
  panel->Initialize();
  ASSERT_TRUE(world::Await([&] { return !info->ScoreChange(); }));
  RotateTo(1080, 1920);
  world::Play(2);
  EXPECT_TRUE(panel->GetCurrentVersusLeagueItem()->RaceButton()->object->IsActive());
  EXPECT_FALSE(screens->IsInputLocked());
}

TEST_F(VersusHall, TheSearchContinuesAfterAnErrorMessage) {
  RefusingServer refusing;
  for (const std::string& address : {refusing.Address(), std::string("http://127.0.0.1:1")}) {  // and an address without a server
    Storage::ServerSettings().SetServerURL(address + "/");
    Search();
    ASSERT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); })) << address;
    world::Play(1);
    Storage::ServerSettings().SetServerURL("");  // the game's own server
    popups->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message)->OnConfirmPressed();
    EXPECT_TRUE(HasFoundRivals()) << address;
    Press("BackButton");
  }
}

TEST_F(VersusHall, TheRetryQuestionWaitsForAnOpenMessage) {
  const Row<DVersus> versus = Data_Gameplay::Versus().Versus_4p();
  versus->numberOfOpponents = 0;
  Search();
  ASSERT_TRUE(world::Await([] { return !Data_Common::ServerCalls().raceGetOpponents_Versus()->CanStartCall(); }));
  const auto otherMessage = UI::Popups::MessagePopup::ShowMessagePopup(Data_UI::MessagePopup().Store_NoInternet(), {});
  world::Play(3);
  EXPECT_TRUE(Data_Common::ServerCalls().raceGetOpponents_Versus()->CanStartCall());
  otherMessage->OnConfirmPressed();
  EXPECT_TRUE(world::Await([&] { return !otherMessage && popups->IsPopupOpen(UIPopupType::Message); }))
      << "the question follows once the message is closed";
}

// There is no search either while the server refuses the last result, which would be lost.
TEST_F(VersusHall, AFailedStartShowsAMessageAndReturnsToTheRaces) {
  RefusingServer refusing;
  for (const bool isResultPending : {false, true}) {
    if (isResultPending) {
      Storage::Set("raceSettlement",
          WriteJson(
              Value::Map{{"user", Storage::User().UserID()}, {"call", "raceEnd"}, {"results", Value::Map{{"raceID", "last"}}}}));
      refusing.Use();
    }
    Search();
    if (!isResultPending) {
      ASSERT_TRUE(HasFoundRivals());
      refusing.Use();
    }
    ASSERT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); })) << isResultPending;
    world::Play(1);
    popups->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message)->OnCancelPressed();
    world::Play(1);
    EXPECT_FALSE(home->RaceModule()->IsFindingOpponents()) << isResultPending;
    EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::Message)) << isResultPending;
    EXPECT_TRUE(UI::Header::IsInfoPanelVisible());
    EXPECT_TRUE(home->mainNav->object->IsActive());
    Storage::ServerSettings().SetServerURL("");  // the game's own server
  }
}
