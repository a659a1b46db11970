#include "engine/storage/Resources.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/music.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/series/Series.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "tests/ServerAnswers.h"
#include "tests/VisibleGraphics.h"
#include "tests/ui/garage/EscortSeries.h"
#include "tests/ui/home/WholeHome.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/garage/CarRevealScreen.h"
#include "ui/garage/GarageCarPopup.h"

using namespace engine;
using namespace world;
using namespace UI::Garage;

// ---- the stage

namespace {

template <class Stage> Ref<Stage> LoadStage(const std::string& name) {
  return Resources::Load<Stage>("GarageEnviros/" + name)->object->Copy()->template Get<Stage>();
}

struct RevealStage : testing::Test {
  void Start(const char* car) {
    stage->SetCar(*Data_Cars::car().Item(car)->GetDefaultDescriptor());
    stage->StartReveal();
  }

  const Ref<CarRevealManager> stage = LoadStage<CarRevealManager>("CarRevealEnvironment");
  int ends = 0;
  int slowShots = 0;
  const Subscription onEnd = stage->OnCarRevealEnd.Add([this] { ++ends; });
  const Subscription onSlowShot = stage->OnRegularCarRevealSlowmo.Add([this] { ++slowShots; });
};

}  // namespace

TEST_F(RevealStage, NeedsACar) {
  stage->StartReveal();
  Play(8);
  EXPECT_EQ(ends, 0);
}

TEST_F(RevealStage, EndsTheRevealOnceForEachCar) {
  for (const char* car : {"gtx", "civic"}) {
    Start(car);
    EXPECT_FALSE(stage->CarRevealEnded());
    Play(8);
    EXPECT_TRUE(stage->CarRevealEnded());
  }
  EXPECT_EQ(ends, 2);
  EXPECT_EQ(slowShots, 2);
}

TEST_F(RevealStage, SkipsTheSlowShotWithTheReveal) {
  Start("gtx");
  Play(1);
  stage->SkipToEnd();
  EXPECT_TRUE(stage->CarRevealEnded());
  Play(7);
  EXPECT_EQ(ends, 1);
  EXPECT_EQ(slowShots, 0);
}

TEST_F(RevealStage, ShowsTheWholeCarAtTheEnd) {
  Start("chevelle");
  stage->SkipToEnd();
  for (const Vector2& size : {landscapeScreen, portraitScreen}) {
    SCOPED_TRACE("on a screen with a width of " + std::to_string(int(size.x)));
    ResizeScreen(size);
    Play(1);
    const auto car = stage->object->Get<KovraEngine::Vehicles::Vehicle>(Scope::Descendants);
    const Ref<Camera> camera = stage->object->Get<Camera>(Scope::Descendants);
    for (const Vector3& corner : car->Data.collisionCorners) {
      const Vector2 position(camera->WorldToViewport(car->object->Transform()->TransformPoint(corner)));
      EXPECT_TRUE((Box{Vector2(0), Vector2(1)}.Contains(position))) << position.x << ", " << position.y;
    }
  }
}

TEST(CarReveal, CarsWonInASeriesAreRevealedStepByStep) {
  const auto stage = LoadStage<CarChallengeAcquiredManager>("CarChallengeAcquiredEnvironment");
  std::string events;
  stage->OnCarChallengeAnimationEvent1 = {stage.Get(), [&] { events += "headline "; }};
  stage->OnCarChallengeAnimationEvent2 = {stage.Get(), [&] { events += stage->CarRevealEnded() ? "too late" : "info"; }};
  stage->SetCar(*Data_Cars::car().Item("escort")->GetDefaultDescriptor());
  stage->StartReveal();
  const Ref<Transform> camera = stage->object->Get<Camera>(Scope::Descendants)->object->Transform();
  Play(.2);
  const Vector3 startPosition = camera->Position();
  Play(.8);
  EXPECT_GT(Distance(camera->Position(), startPosition), .3f) << "the camera doesn't move past the car";
  EXPECT_EQ(events, "headline ");
  Play(4);
  EXPECT_EQ(events, "headline info");
}

// ---- the screen

TEST(CarReveal, ACarIsQueuedOnlyOnce) {
  CarRevealModule::RegisterRevealCar(Data_Cars::car().Item("gtx"));
  CarRevealModule::RegisterRevealCar(Data_Cars::car().Item("gtx")->GetDefaultSerializedDescriptor());
  EXPECT_EQ(CarRevealModule::CountCarsToReveal(), 1u);
  CarRevealModule::RegisterRevealCar(Data_Cars::car().Item("civic"));
  EXPECT_EQ(CarRevealModule::CountCarsToReveal(), 2u);
}

// In some languages, both texts are so long that they would overlap side by side.
TEST_F(Interface, TheHeadlineOfANewCarStandsBelowItsType) {
  for (const Vector2& size : {portraitScreen, landscapeScreen}) {
    ResizeScreen(size);
    Play(.5);
    const Ref<SceneObject> reveal = Templates::Make("screens/CarRevealScreen", screens->Canvas()->object);
    const Box headline = BoxOnScreen(RectOf(*reveal->FindDescendant("HeadlineGroup")->Child("Headline")));
    const Box carType = BoxOnScreen(RectOf(*reveal->FindDescendant("CarTypeText")));
    EXPECT_LT(headline.max.y, carType.min.y);
    reveal->Destroy();
  }
}

namespace {

// Opens the screen that reveals the registered cars, and returns its content.
Ref<SceneObject> OpenReveal() {
  CarRevealScreen::OpenCarReveal();
  EXPECT_TRUE(
      Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::CarReveal && !UIScreenManager::Transitioning(); }));
  return UIScreenManager::GetCurrentScreenInstance()->object->FindDescendant("CarRevealModule");
}

bool AwaitActiveScreen(const std::string& name) {
  return Await([&] { return !UIScreenManager::Transitioning() && UIScreenManager::GetActiveScreen() == name; });
}

// A player with three cars, on the home screen. The first two cars of a player are revealed in another way.
struct NewCars : WholeHome {
  NewCars() {
    for (const char* car : {"civic", "focus", "buick"}) AddCar(Data_Cars::car().Item(car));
    Go(UIScreenType::Home);
    EXPECT_TRUE(AwaitHome());
  }

  static Shared<UserCarData> Focus() {
    return Storage::User().GarageData().GetTypeOfCarFromGarage(Data_Cars::car().Item("focus"), LoanedCars::Exclude);
  }

  Ref<GarageCarPopup> CarPopup() { return popups->GetPopupInstance<GarageCarPopup>(UIPopupType::Garage_Car); }

  // Reveals a car, and leaves with this button, which has to lead to that screen or tab.
  void RevealAndLeave(Shared<UserCarData> car, const char* button, const std::string& destination) {
    SCOPED_TRACE(std::string(button) + " to " + destination);
    CarRevealModule::RegisterRevealCar(car);
    const Ref<SceneObject> reveal = OpenReveal();
    PressIn(*reveal, "SkipButton");
    Play(2);
    isLoanTimeShown = reveal->FindDescendant("OnLoanIndicator")->FindDescendant("TimerText")->IsActive();
    PressIn(*reveal, button);
    EXPECT_TRUE(AwaitActiveScreen(destination)) << "at " << UIScreenManager::GetActiveScreen();
    Play(2);
    const Row<DCar> openedCar = CarPopup() ? CarPopup()->SelectedCar() : nullptr;
    EXPECT_EQ(openedCar, destination == "Garage" ? car->DCar() : nullptr);
  }

  bool isLoanTimeShown = false;  // whether the last reveal showed for how long the car is lent
};

}  // namespace

TEST_F(NewCars, AreRevealedOneAfterAnother) {
  struct Expectation {
    const char* car;
    std::vector<std::string> contents;  // texts, and names of pictures
    bool hasFilm = false;
    bool canCustomize = false;
  };
  // Rarity, type, manufacturer, model, performance index, and a text about the car's type. The buick has no manufacturer. Hero cars
  // show the picture of their film ("ombrel8"), its driver ("Kell"), and the bonus for other cars instead of the text.
  const Expectation expectations[] = {
      {.car = "focus", .contents = {"COMMON", "SPORT", "Ford", "FOCUS RS", "526", "<b>Superior handling</b> make Sport cars"}},
      {.car = "gtx",
          .contents = {"EPIC", "MUSCLE", "ombrel8", "Kell", "GTX", "802", "Increases all cars up to", "7<sup>.5%</sup>"},
          .hasFilm = true},
      {.car = "buick",
          .contents = {"COMMON", "MUSCLE", "ZERIV GNX", "538", "High <b>attack</b> and heavy <b>armor</b>"},
          .canCustomize = true}};
  for (const Expectation& expected : expectations) CarRevealModule::RegisterRevealCar(Data_Cars::car().Item(expected.car));
  const Ref<SceneObject> reveal = OpenReveal();
  for (const Expectation& expected : expectations) {
    SCOPED_TRACE(expected.car);
    Play(2);
    EXPECT_EQ(Shown(reveal), "New car yellow | Skip");
    PressIn(*reveal, "SkipButton");
    Play(3);
    const std::string contents = Shown(reveal);
    for (const std::string& part : expected.contents) EXPECT_THAT(contents, testing::HasSubstr(part));
    EXPECT_THAT(contents, testing::HasSubstr("Continue"));
    EXPECT_EQ(contents.find("Driven by") != std::string::npos, expected.hasFilm);
    EXPECT_EQ(contents.find("Customize") != std::string::npos, expected.canCustomize) << "only the last car can be customised";
    Tap(PointerDispatcher::CenterOf(*reveal->FindDescendant("NextButton")));
  }
}

TEST_F(NewCars, WithoutDataAreSkipped) {
  CarRevealModule::RegisterRevealCar(std::string());
  EXPECT_FALSE(CarRevealModule::HasCarsToReveal());
}

TEST_F(NewCars, AreAccompaniedByTheSoundsOfTheGarage) {
  KovraAudio::AudioManager::Initialize();
  const auto isAmbiencePlaying = [] { return Data_Audio::sounds().UIGarageAmbience()->IsPlaying(); };
  const auto isMusicPlaying = [] { return Data_Audio::music().MusicMain()->IsPlaying(); };
  CarRevealModule::RegisterRevealCar(Focus());
  const Ref<SceneObject> reveal = OpenReveal();
  PressIn(*reveal, "SkipButton");
  Play(3);
  EXPECT_TRUE(isAmbiencePlaying());
  EXPECT_FALSE(isMusicPlaying());

  PressIn(*reveal, "NextButton");
  EXPECT_TRUE(Await(isMusicPlaying));
  EXPECT_FALSE(isAmbiencePlaying());
}

TEST_F(NewCars, LeadToTheStoreWhileItHasNewOffersOrBackToTheGarage) {
  constexpr int newOffers = 2;  // each visit to the store shows one
  for (int i = 0; i < newOffers; ++i) RevealAndLeave(Focus(), "NextButton", "Store");
  RevealAndLeave(Focus(), "CustomizeButton", "Garage");
  RevealAndLeave(Focus(), "NextButton", "Garage");
  EXPECT_FALSE(isLoanTimeShown);
}

TEST_F(NewCars, OnLoanForASeriesLeadToTheEvents) {
  StartEscortSeries();
  UserGarageData& garage = Storage::User().GarageData();
  garage.ParseCar("lent", Value::Map{{"name", "escort"}, {"display", "Car=escort"}, {"loanExpires", 1}});
  RevealAndLeave(garage.GetSpecialCar("lent"), "NextButton", "Events");
  EXPECT_TRUE(isLoanTimeShown);
}

TEST_F(NewCars, ThatRaiseThePlayersLevelLeadToItsRewards) {
  constexpr int lastLevel = 10000;  // in ten-thousandths of the car's maximum level
  Focus()->ParseServerCarData(Value::Map{{"name", "focus"}, {"upgrade", lastLevel}});
  Storage::User().CalculateUserLevel();
  RevealAndLeave(Focus(), "NextButton", "Rewards");
}

TEST_F(NewCars, WonInASeriesAreShownWithTheNumberOfRaces) {
  const auto series = MakeShared<SpecialEventInfo>(Row<DGameMode>(Data_Series::Series().HeroEscort()));
  for (const auto& [button, destination] : {std::pair("NextButton", "Race"), {"CustomizeButton", "Garage"}}) {
    CarChallengeRevealModule::SetCar(Focus(), series);
    CarRevealScreen::OpenCarChallengeReveal();
    ASSERT_TRUE(AwaitActiveScreen("CarReveal"));
    Play(5);
    const Ref<SceneObject> reveal = UIScreenManager::GetCurrentScreenInstance()->object->FindDescendant("CarChallengeRevealModule");
    EXPECT_THAT(Texts(reveal),
        testing::IsSupersetOf({testing::HasSubstr("FOCUS"), testing::HasSubstr(std::to_string(series->GetRacesTotal()))}));
    for (const char* part : {"Headline", "Info"}) EXPECT_EQ(reveal->FindDescendant(part)->Get<CanvasGroup>()->Alpha(), 1) << part;
    PressIn(*reveal, button);
    EXPECT_TRUE(AwaitActiveScreen(destination)) << button;
  }
}

// ---- a new player's first cars

TEST_F(Interface, TheFirstCarIsIntroducedByAConversation) {
  SignIn();
  UserData& user = Storage::User();
  user.TutorialData().SetTutorialComplete(Tutorial::Training);
  AwaitSuccess([&](auto answer) { user.GarageData().AddCar(Data_Cars::car().civic(), answer); });
  Go(UIScreenType::Home);
  CarRevealModule::RegisterRevealCar(Data_Cars::car().civic());
  const Ref<SceneObject> reveal = OpenReveal();
  EXPECT_FALSE(reveal->FindDescendant("SkipButton")->IsActive());
  const auto conversation = [&] { return popups->GetPopupInstance(UIPopupType::Conversation); };
  ASSERT_TRUE(Await([&] { return conversation(); }));
  Play(2);
  EXPECT_THAT(Texts(conversation()->object), testing::Contains("STREET CAR"));
  for (const Vector2& size : {portraitScreen, landscapeScreen}) {
    ResizeScreen(size);
    Play(1);
    const char* areaName = size == landscapeScreen ? "TalkLandscape" : "TalkPortrait";
    const Box areaOnScreen = BoxOnScreen(RectOf(*reveal->FindDescendant(areaName)));
    for (auto& label : conversation()->object->All<TextLabel>(Scope::Descendants)) {
      if (label->Text().empty()) continue;
      EXPECT_TRUE(areaOnScreen.Contains(label->rect.ToScreen()(label->rect.Rect().Center())))
          << label->Text() << " on a screen with a width of " << size.x;
    }
  }
  EXPECT_FALSE(reveal->FindDescendant("CustomizeButton")->IsActive());
  reveal->FindDescendant("NextButton")->Get<KovraButton>()->Press();
  EXPECT_TRUE(Await([] { return UIScreenManager::NextScreen() == UIScreenType::Login; })) << "the player isn't asked for a name";
  EXPECT_FALSE(conversation());
}

// Only muscle and street cars are introduced by a conversation.
TEST_F(WholeHome, ASecondCarOfAnotherTypeIsDescribedByATextOnly) {
  for (const char* car : {"civic", "focus"}) AddCar(Data_Cars::car().Item(car));
  Go(UIScreenType::Home);
  CarRevealModule::RegisterRevealCar(Data_Cars::car().Item("focus"));
  const Ref<SceneObject> reveal = OpenReveal();
  ASSERT_TRUE(Await([&] { return reveal->FindDescendant("NextButton")->IsActive(); }));
  Play(2);
  EXPECT_FALSE(popups->GetPopupInstance(UIPopupType::Conversation));
  EXPECT_THAT(Texts(reveal), testing::Contains("<b>Superior handling</b> make Sport cars perfect for technical tracks."));
}

// ---- a bonus at the start of the game, which may be followed by another one

namespace {

struct CarsOfABonus : Interface {
  CarsOfABonus() {
    SignIn();
    Storage::User().TutorialData().SetAllTutorialsAsCompleted();
    Storage::Set("account_name", std::string("Ann"));  // otherwise the game would ask for a name first
    Go(UIScreenType::UserStart);
    for (const char* car : {"gtx", "civic"}) CarRevealModule::RegisterRevealCar(Data_Cars::car().Item(car));
    reveal = OpenReveal()->Get<CarRevealModule>();
  }

  Ref<CarRevealModule> reveal;
};

}  // namespace

TEST_F(CarsOfABonus, LeadBackToTheStartScreen) {
  reveal->HandleNextButton();  // ends the first car's animation
  reveal->HandleNextButton();
  EXPECT_EQ(CarRevealModule::CountCarsToReveal(), 0u);
  reveal->HandleNextButton();  // ends the second car's animation
  EXPECT_EQ(UIScreenManager::NextScreen(), UIScreenType::None);
  reveal->HandleNextButton();
  EXPECT_TRUE(Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::UserStart; }));
}

TEST_F(CarsOfABonus, KeepTheirLayoutIfTheDeviceRotatesDuringTheAnimation) {
  const auto rotate = [] {
    Screen::SetDeviceSize(Screen::Height(), Screen::Width());
    Play(2);
  };
  reveal->HandleNextButton();
  Play(.6);  // the information is sliding in
  const Ref<Transform> info = reveal->object->FindDescendant("CarHeroInfo")->Transform();
  rotate();
  const Vector3 position = info->LocalPosition();
  rotate();
  rotate();
  EXPECT_EQ(info->LocalPosition(), position);
  EXPECT_EQ(reveal->object->FindDescendant("HeadlineGroup")->Get<CanvasGroup>()->Alpha(), 0)
      << "the headline appears although the animation was skipped";
}
