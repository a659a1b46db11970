#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/music.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/series/Series.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserTutorialData.h"
#include "tests/VisibleGraphics.h"
#include "tests/ui/garage/EscortSeries.h"
#include "tests/ui/garage/OpenCarReveal.h"
#include "tests/ui/home/WholeHome.h"
#include "ui/garage/GarageCarPopup.h"

using namespace engine;
using namespace world;
using namespace UI::Garage;

// ---- which cars are revealed

TEST(CarReveal, ACarIsQueuedOnlyOnce) {
  CarRevealModule::RegisterRevealCar(Data_Cars::car().Item("gtx"));
  CarRevealModule::RegisterRevealCar(Data_Cars::car().Item("gtx")->GetDefaultSerializedDescriptor());
  EXPECT_EQ(CarRevealModule::CountCarsToReveal(), 1u);
  CarRevealModule::RegisterRevealCar(Data_Cars::car().Item("civic"));
  EXPECT_EQ(CarRevealModule::CountCarsToReveal(), 2u);
}

TEST(CarReveal, ACarWithoutDataIsSkipped) {
  const CapturedLog logged;  // withholds the error from the terminal
  CarRevealModule::RegisterRevealCar(std::string());
  EXPECT_FALSE(CarRevealModule::HasCarsToReveal());
}

// ---- what is shown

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

bool AwaitActiveScreen(const std::string& name) {
  return Await([&] { return !UIScreenManager::Transitioning() && UIScreenManager::GetActiveScreen() == name; });
}

// A player with three cars, on the home screen. The first two cars of a player are revealed in another way: see FirstCarsTest.cpp.
struct NewCars : WholeHome {
  NewCars() {
    for (const char* car : {"civic", "focus", "buick"}) AddCar(Data_Cars::car().Item(car));
    Go(UIScreenType::Home);
    EXPECT_TRUE(AwaitHome());
  }

  static Shared<UserCarData> Focus() {
    return Storage::User().GarageData().GetTypeOfCarFromGarage(Data_Cars::car().Item("focus"), LoanedCars::Exclude);
  }

  // Reveals the car, and skips the animation. Returns the screen's content.
  static Ref<SceneObject> Reveal(Shared<UserCarData> car) {
    CarRevealModule::RegisterRevealCar(car);
    const Ref<SceneObject> reveal = OpenCarReveal();
    PressIn(*reveal, "SkipButton");
    Play(2);  // until the buttons have appeared
    return reveal;
  }

  // Presses the button, which has to lead to that screen or tab.
  static void Leave(Ref<SceneObject> reveal, const char* button, const std::string& destination) {
    PressIn(*reveal, button);
    EXPECT_TRUE(AwaitActiveScreen(destination)) << button << " leads to " << UIScreenManager::GetActiveScreen();
    Play(2);  // until the popup of a car has opened, if there is one
  }

  // Returns the car that the garage shows; null if no car is open.
  Row<DCar> OpenedCar() {
    const auto popup = popups->GetPopupInstance<GarageCarPopup>(UIPopupType::Garage_Car);
    return popup ? popup->SelectedCar() : nullptr;
  }

  static bool IsLoanTimeShown(SceneObject& reveal) {
    return reveal.FindDescendant("OnLoanIndicator")->FindDescendant("TimerText")->IsActive();
  }
};

struct RevealedCar {
  const char* id;
  std::string rarity;
  std::string type;
  std::string manufacturer;  // the buick has none
  std::string model;
  std::string performanceIndex;
  std::string description;  // of the type or, for hero cars, of the bonus for other cars
  std::string bonus;
  std::string movie;   // the picture of its title
  std::string driver;  // in the movie
  bool canCustomize = false;
};

}  // namespace

TEST_F(NewCars, AreRevealedOneAfterAnother) {
  const RevealedCar cars[] = {{.id = "focus",
                                  .rarity = "COMMON",
                                  .type = "SPORT",
                                  .manufacturer = "Ford",
                                  .model = "FOCUS RS",
                                  .performanceIndex = "526",
                                  .description = "<b>Superior handling</b> make Sport cars"},
      {.id = "gtx",
          .rarity = "EPIC",
          .type = "MUSCLE",
          .model = "GTX",
          .performanceIndex = "802",
          .description = "Increases all cars up to",
          .bonus = "7<sup>.5%</sup>",
          .movie = "ombrel8",
          .driver = "Kell"},
      {.id = "buick",
          .rarity = "COMMON",
          .type = "MUSCLE",
          .model = "ZERIV GNX",
          .performanceIndex = "538",
          .description = "High <b>attack</b> and heavy <b>armor</b>",
          .canCustomize = true}};
  for (const RevealedCar& car : cars) CarRevealModule::RegisterRevealCar(Data_Cars::car().Item(car.id));
  const Ref<SceneObject> reveal = OpenCarReveal();
  for (const RevealedCar& car : cars) {
    SCOPED_TRACE(car.id);
    Play(2);
    EXPECT_EQ(Shown(reveal), "New car yellow | Skip");
    PressIn(*reveal, "SkipButton");
    Play(3);

    const std::string contents = Shown(reveal);
    for (const std::string& part : {car.rarity, car.type, car.manufacturer, car.model, car.performanceIndex, car.description,
             car.bonus, car.movie, car.driver, std::string("Continue")})
      EXPECT_THAT(contents, testing::HasSubstr(part));
    EXPECT_EQ(contents.find("Driven by") != std::string::npos, !car.driver.empty());
    EXPECT_EQ(contents.find("Customize") != std::string::npos, car.canCustomize) << "only the last car can be customised";
    EXPECT_FALSE(IsLoanTimeShown(*reveal));
    Tap(PointerDispatcher::CenterOf(*reveal->FindDescendant("NextButton")));
  }
}

TEST_F(NewCars, AreAccompaniedByTheSoundsOfTheGarage) {
  KovraAudio::AudioManager::Initialize();
  const auto isAmbiencePlaying = [] { return Data_Audio::sounds().UIGarageAmbience()->IsPlaying(); };
  const auto isMusicPlaying = [] { return Data_Audio::music().MusicMain()->IsPlaying(); };
  const Ref<SceneObject> reveal = Reveal(Focus());
  EXPECT_TRUE(isAmbiencePlaying());
  EXPECT_FALSE(isMusicPlaying());

  PressIn(*reveal, "NextButton");
  EXPECT_TRUE(Await(isMusicPlaying));
  EXPECT_FALSE(isAmbiencePlaying());
}

// ---- where the buttons lead

TEST_F(NewCars, LeadToTheStoreWhileItHasNewOffersOrBackToTheGarage) {
  constexpr int newOffers = 2;  // each visit to the store shows one
  for (int i = 0; i < newOffers; ++i) {
    Leave(Reveal(Focus()), "NextButton", "Store");
    EXPECT_FALSE(OpenedCar());
  }
  for (const char* button : {"CustomizeButton", "NextButton"}) {
    Leave(Reveal(Focus()), button, "Garage");
    EXPECT_EQ(OpenedCar(), Focus()->DCar()) << button;
  }
}

TEST_F(NewCars, OnLoanForASeriesLeadToTheEvents) {
  StartEscortSeries();
  UserGarageData& garage = Storage::User().GarageData();
  garage.ParseCar("lent", Value::Map{{"name", "escort"}, {"display", "Car=escort"}, {"loanExpires", 1}});
  const Ref<SceneObject> reveal = Reveal(garage.GetSpecialCar("lent"));
  EXPECT_TRUE(IsLoanTimeShown(*reveal));
  Leave(reveal, "NextButton", "Events");
}

TEST_F(NewCars, ThatRaiseThePlayersLevelLeadToItsRewards) {
  constexpr int lastLevel = 10000;  // in ten-thousandths of the car's maximum level
  Focus()->ParseServerCarData(Value::Map{{"name", "focus"}, {"upgrade", lastLevel}});
  Storage::User().CalculateUserLevel();
  Leave(Reveal(Focus()), "NextButton", "Rewards");
}

TEST_F(NewCars, WonInASeriesAreShownWithTheNumberOfRaces) {
  const auto series = MakeShared<SpecialEventInfo>(Row<DGameMode>(Data_Series::Series().HeroEscort()));
  for (const auto& [button, destination] : {std::pair("NextButton", "Race"), {"CustomizeButton", "Garage"}}) {
    CarChallengeRevealModule::SetCar(Focus(), series);
    CarRevealScreen::OpenCarChallengeReveal();
    ASSERT_TRUE(AwaitActiveScreen("CarReveal"));
    Play(5);  // until the animation has ended
    const Ref<SceneObject> reveal = UIScreenManager::GetCurrentScreenInstance()->object->FindDescendant("CarChallengeRevealModule");
    EXPECT_THAT(Texts(reveal),
        testing::IsSupersetOf({testing::HasSubstr("FOCUS"), testing::HasSubstr(std::to_string(series->GetRacesTotal()))}));
    for (const char* part : {"Headline", "Info"}) EXPECT_EQ(reveal->FindDescendant(part)->Get<CanvasGroup>()->Alpha(), 1) << part;
    Leave(reveal, button, destination);
  }
}

// ---- a bonus at the start of the game; a second bonus may follow

namespace {

struct CarsOfABonus : Interface {
  CarsOfABonus() {
    SignIn();
    Storage::User().TutorialData().SetAllTutorialsAsCompleted();
    Storage::Set("account_name", std::string("Ann"));  // otherwise the game would ask for a name first
    Go(UIScreenType::UserStart);
    for (const char* car : {"gtx", "civic"}) CarRevealModule::RegisterRevealCar(Data_Cars::car().Item(car));
    reveal = OpenCarReveal()->Get<CarRevealModule>();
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
