#include "engine/core/Assets.h"
#include "engine/storage/Resources.h"
#include "game/audio/AudioManager.h"
#include "game/boot/Main.h"
#include "game/data/sheets/audio/music.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/gameplay/VersusRaces.h"
#include "game/data/sheets/series/Series.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/UserTutorialData.h"
#include "game/vehicle/assembly/Vehicle.h"
#include "tests/ServerAnswers.h"
#include "tests/VisibleGraphics.h"
#include "tests/ui/home/WholeHome.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/dialogue/ConversationPopupBaseModule.h"
#include "ui/garage/CarRevealScreen.h"
#include "ui/garage/GarageCarPopup.h"
#include "ui/garage/GaragePurchasePopup.h"
#include "ui/garage/UpgradeRequiredPopup.h"

using namespace engine;
using namespace UI::Garage;

TEST(CarReveal, EndsOnceForEachCar) {
  const Ref<CarRevealManager> stage =
      Resources::Load<CarRevealManager>("GarageEnviros/CarRevealEnvironment")->object->Copy()->Get<CarRevealManager>();
  int ends = 0, slowShots = 0;
  const Subscription heard = stage->OnCarRevealEnd.Add([&] { ++ends; }),
                     slow = stage->OnRegularCarRevealSlowmo.Add([&] { ++slowShots; });
  stage->StartReveal(false);  // without a car
  world::Play(8);
  EXPECT_EQ(ends, 0);
  for (bool skipped : {false, true}) {
    stage->SetCar(*Data_Cars::car().Item("gtx")->GetDefaultDescriptor());
    stage->StartReveal(false);
    EXPECT_FALSE(stage->CarRevealEnded());
    world::Play(1);
    if (skipped) stage->SkipToEnd();
    EXPECT_EQ(stage->CarRevealEnded(), skipped);
    world::Play(7);
    EXPECT_TRUE(stage->CarRevealEnded());
    EXPECT_EQ(ends, 1 + skipped);
    EXPECT_EQ(slowShots, 1);  // skipped reveals have none
  }
}

TEST(CarReveal, EndsWithTheWholeCarInThePicture) {
  const Ref<CarRevealManager> stage =
      Resources::Load<CarRevealManager>("GarageEnviros/CarRevealEnvironment")->object->Copy()->Get<CarRevealManager>();
  stage->SetCar(*Data_Cars::car().Item("chevelle")->GetDefaultDescriptor());
  stage->StartReveal(false);
  stage->SkipToEnd();
  for (const Vector2& size : {Vector2(1920, 1080), Vector2(1080, 1920)}) {
    Screen::SetDeviceSize(int(size.x), int(size.y));
    world::Play(1);
    const auto car = stage->object->Get<KovraEngine::Vehicles::Vehicle>(Scope::Descendants);
    const Ref<Camera> camera = stage->object->Get<Camera>(Scope::Descendants);
    for (const Vector3& corner : car->Data.collisionCorners) {
      const Vector3 at = camera->WorldToViewport(car->object->Transform()->TransformPoint(corner));
      EXPECT_GT(at.x, 0) << size.x << " wide: " << at.x << ", " << at.y;
      EXPECT_LT(at.x, 1) << size.x << " wide: " << at.x << ", " << at.y;
      EXPECT_GT(at.y, 0) << size.x << " wide: " << at.x << ", " << at.y;
      EXPECT_LT(at.y, 1) << size.x << " wide: " << at.x << ", " << at.y;
    }
  }
}

TEST(CarReveal, ShowsNoCarTwice) {
  const auto queued = [] { return CarRevealModule::CountCarsToReveal(); };
  CarRevealModule::RegisterRevealCar(Data_Cars::car().Item("gtx"));
  CarRevealModule::RegisterRevealCar(Data_Cars::car().Item("gtx")->GetDefaultSerializedDescriptor());
  EXPECT_EQ(queued(), 1u);
  CarRevealModule::RegisterRevealCar(Data_Cars::car().Item("civic"));
  EXPECT_EQ(queued(), 2u);
}

TEST(CarReveal, CarsWonInASeriesAreRevealedStepByStep) {
  const auto stage = Resources::Load<CarChallengeAcquiredManager>("GarageEnviros/CarChallengeAcquiredEnvironment")
                         ->object->Copy()
                         ->Get<CarChallengeAcquiredManager>();
  std::string told;
  stage->OnCarChallengeAnimationEvent1 = {stage.Get(), [&] { told += "headline "; }};
  stage->OnCarChallengeAnimationEvent2 = {stage.Get(), [&] { told += stage->CarRevealEnded() ? "late" : "rest"; }};
  stage->SetCar(*Data_Cars::car().Item("escort")->GetDefaultDescriptor());
  stage->StartReveal(false);
  const Ref<Transform> eye = stage->object->Get<Camera>(Scope::Descendants)->object->Transform();
  world::Play(.2);
  const Vector3 first = eye->Position();
  world::Play(.8);
  EXPECT_GT(Distance(eye->Position(), first), .3f) << "m, past the car";
  EXPECT_EQ(told, "headline ");
  world::Play(4);
  EXPECT_EQ(told, "headline rest");
}

// In some languages both are long.
TEST_F(Interface, TheHeadlineOfANewCarStandsBelowItsType) {
  for (const Vector2& size : {Vector2(1080, 1920), Vector2(1920, 1080)}) {
    Screen::SetDeviceSize(int(size.x), int(size.y));
    world::Play(.5);
    const Ref<SceneObject> reveal = Templates::Make("screens/CarRevealScreen", screens->Canvas()->object);
    const RectTransform &headline = RectOf(*reveal->FindDescendant("HeadlineGroup")->Child("Headline")),
                        &kind = RectOf(*reveal->FindDescendant("CarTypeText"));
    EXPECT_LT(headline.ToScreen()(headline.Rect().max).y, kind.ToScreen()(kind.Rect().min).y);
    reveal->Destroy();
  }
}

namespace {

// A player with some cars, on the home screen.
struct NewCars : WholeHome {
  NewCars() {
    for (const char* car : {"civic", "focus", "buick"})
      AwaitAnswer([&](auto answer) { Storage::User().GarageData().AddCar(Data_Cars::car().Item(car), answer); });
    Go(UIScreenType::Home);
    EXPECT_TRUE(IsAt(UIScreenType::Home));
  }
  static bool IsAt(UIScreenType screen) {
    return world::Await([=] { return UIScreenManager::CurrentScreen() == screen && !UIScreenManager::Transitioning(); });
  }
  Ref<SceneObject> Reveal() {  // to its end
    CarRevealScreen::OpenCarReveal();
    EXPECT_TRUE(IsAt(UIScreenType::CarReveal));
    const Ref<SceneObject> reveal = UIScreenManager::GetCurrentScreenInstance()->object->FindDescendant("CarRevealModule");
    reveal->FindDescendant("SkipButton")->Get<KovraButton>()->Press();
    world::Play(2);
    return reveal;
  }
};

}  // namespace

TEST_F(NewCars, AreRevealedStepByStep) {
  KovraAudio::AudioManager::Initialize();
  const auto seen = [](Ref<SceneObject> in) {  // in one line
    std::string all;
    const Box screen{{0, 0}, {float(Screen::Width()), float(Screen::Height())}};
    ForEachVisible(RectOf(*in), screen, [&](Graphic& part, const Box&) {
      const auto* image = dynamic_cast<Image*>(&part);
      const auto* label = dynamic_cast<TextLabel*>(&part);
      const auto* picture = dynamic_cast<RawImage*>(&part);
      std::string what;
      if (picture && picture->GetTexture()) what = "film";
      else if (label) what = label->Text();
      else if (image && !image->Sprite().starts_with("shape/")) what = image->Sprite();
      if (!what.empty()) all += what + "|";
    });
    return all;
  };
  const std::pair<const char*, const char*> cars[] = {
      {"focus",
          "Garage/card_rarityBadge_common|COMMON|Garage/common_carType_sport|SPORT|event/flare|"
          "Garage/manufacturerLogo_Ford|Ford|FOCUS RS|PI|526|"
          "Garage/common_carType_sport|Sport|<b>Superior handling</b> make Sport cars perfect for technical tracks.|Continue|"},
      {"gtx",
          "Garage/card_rarityBadge_epic|EPIC|Garage/common_carType_muscle|MUSCLE|Movie|film|Driven by|Kell|event/flare|"
          "Garage/manufacturerLogo_Plymouth|Plymouth|GTX|PI|802|icon/star|Garage/common_carType_muscle|Muscle|icon/star|"
          "attack|Increases all cars up to|7<sup>.5%</sup>|Continue|"},
      {"buick",
          "Garage/card_rarityBadge_common|COMMON|Garage/common_carType_muscle|MUSCLE|event/flare|"
          "Garage/manufacturerLogo_Buick|Buick|ZERIV GNX|PI|538|Garage/common_carType_muscle|Muscle|"
          "High <b>attack</b> and heavy <b>armor</b> make Muscle cars perfect for <b>takedowns</b>.|Customize|Continue|"}};
  for (auto& [car, told] : cars) CarRevealModule::RegisterRevealCar(Data_Cars::car().Item(car));
  CarRevealScreen::OpenCarReveal();
  ASSERT_TRUE(IsAt(UIScreenType::CarReveal));
  const Ref<SceneObject> reveal = UIScreenManager::GetCurrentScreenInstance()->object->FindDescendant("CarRevealModule");
  const auto hums = [] { return Data_Audio::sounds().UIGarageAmbience()->IsPlaying(); };
  for (auto& [car, told] : cars) {
    world::Play(2);
    EXPECT_EQ(seen(reveal), "New car|Skip|") << car;
    reveal->FindDescendant("SkipButton")->Get<KovraButton>()->Press();
    world::Play(3);
    EXPECT_EQ(seen(reveal), told);
    EXPECT_TRUE(hums());
    EXPECT_FALSE(Data_Audio::music().MusicMain()->IsPlaying());
    const RectTransform& next = RectOf(*reveal->FindDescendant("NextButton"));
    Tap(next.ToScreen()(next.Rect().Center()));
  }
  EXPECT_TRUE(world::Await([] { return Data_Audio::music().MusicMain()->IsPlaying(); }));
  EXPECT_FALSE(hums());
}

TEST_F(NewCars, LeadToWhereTheyBelong) {
  UserData& user = Storage::User();
  const auto escort = [&] {  // is lent for a series
    const auto series = MakeShared<SpecialEventInfo>(Row<DGameMode>(Data_Series::Series().HeroEscort()));
    user.ProgressData().AddEventInfo(series);
    const int64_t now = (Clock::UtcTicks() - Clock::UnixEpoch) / Clock::TicksPerSecond;
    series->ParseServerData(Value::Map{{"startDate", now - 3600}, {"endDate", now + 2 * 86400}});
    bool isNew = false;
    user.GarageData().ParseCar("lent", ReadJson(R"({"name": "escort", "display": "Car=escort", "loanExpires": 1})"), isNew);
    return user.GarageData().GetSpecialCar("lent");
  };
  const auto strong = [&] {  // raises the player's level
    const auto car = user.GarageData().GetTypeOfCarFromGarage(Data_Cars::car().Item("focus"), LoanedCars::Exclude);
    car->ParseServerCarData(Value::Map{{"name", "focus"}, {"upgrade", 10000}});
    user.CalculateUserLevel();
    return car;
  };
  const auto focus = [&] { return user.GarageData().GetTypeOfCarFromGarage(Data_Cars::car().Item("focus"), LoanedCars::Exclude); };
  const auto garage = [&] { return popups->GetPopupInstance<GarageCarPopup>(UIPopupType::Garage_Car); };
  for (const auto& [car, button, leadsTo] : std::vector<std::tuple<std::function<Shared<UserCarData>()>, const char*, const char*>>{
           {focus, "NextButton", "Store"}, {focus, "NextButton", "Store"}, {focus, "CustomizeButton", "Garage"},
           {focus, "NextButton", "Garage"}, {escort, "NextButton", "Events"}, {strong, "NextButton", "Rewards"}}) {
    SCOPED_TRACE(leadsTo);
    CarRevealModule::RegisterRevealCar(car());
    const Ref<SceneObject> reveal = Reveal();
    EXPECT_EQ(reveal->FindDescendant("OnLoanIndicator")->IsActive(), car()->IsSpecialCar());
    EXPECT_TRUE(!car()->IsSpecialCar() || reveal->FindDescendant("OnLoanIndicator")->FindDescendant("TimerText")->IsActive())
        << "for how long";
    reveal->FindDescendant(button)->Get<KovraButton>()->Press();
    EXPECT_TRUE(world::Await([&] { return !UIScreenManager::Transitioning() && UIScreenManager::GetActiveScreen() == leadsTo; }))
        << UIScreenManager::GetActiveScreen();
    world::Play(2);
    EXPECT_EQ(garage() && garage()->SelectedCar()->id == "focus", leadsTo == std::string("Garage"));
  }
}

TEST_F(WholeHome, TheSecondCarsDescriptionMatchesItsType) {
  for (const char* car : {"civic", "focus"})
    AwaitAnswer([&](auto answer) { Storage::User().GarageData().AddCar(Data_Cars::car().Item(car), answer); });
  Go(UIScreenType::Home);
  CarRevealModule::RegisterRevealCar(Data_Cars::car().Item("focus"));
  CarRevealScreen::OpenCarReveal();
  ASSERT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::CarReveal; }));
  const Ref<SceneObject> reveal = UIScreenManager::GetCurrentScreenInstance()->object->FindDescendant("CarRevealModule");
  ASSERT_TRUE(world::Await([&] { return reveal->FindDescendant("NextButton")->IsActive(); }));
  world::Play(2);
  EXPECT_FALSE(popups->GetPopupInstance(UIPopupType::Conversation)) << "which knows Muscle and Street";
  EXPECT_THAT(Texts(reveal), testing::Contains("<b>Superior handling</b> make Sport cars perfect for technical tracks."));
}

// A player with very few cars is told about them, and then asked for a name.
TEST_F(Interface, TheFirstCarIsIntroduced) {
  SignIn();
  UserData& user = Storage::User();
  user.TutorialData().SetTutorialComplete(Tutorial::Training);
  AwaitAnswer([&](auto answer) { user.GarageData().AddCar(Data_Cars::car().civic(), answer); });
  Go(UIScreenType::Home);
  CarRevealModule::RegisterRevealCar(Data_Cars::car().civic());
  CarRevealScreen::OpenCarReveal();
  ASSERT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::CarReveal; }));
  const Ref<SceneObject> reveal = UIScreenManager::GetCurrentScreenInstance()->object->FindDescendant("CarRevealModule");
  world::Play(1);
  EXPECT_FALSE(reveal->FindDescendant("SkipButton")->IsActive());
  const auto talk = [&] { return popups->GetPopupInstance(UIPopupType::Conversation); };
  ASSERT_TRUE(world::Await([&] { return talk(); }));
  world::Play(2);
  EXPECT_THAT(Texts(talk()->object), testing::Contains("STREET CAR"));
  for (const Vector2& size : {Vector2(1080, 1920), Vector2(1920, 1080)}) {
    Screen::SetDeviceSize(int(size.x), int(size.y));
    world::Play(1);
    const RectTransform& room = RectOf(*reveal->FindDescendant(size.x > size.y ? "TalkLandscape" : "TalkPortrait"));
    const Box free{room.ToScreen()(room.Rect().min), room.ToScreen()(room.Rect().max)};
    for (auto& text : talk()->object->All<TextLabel>(Scope::Descendants))
      EXPECT_TRUE(text->Text().empty() || free.Contains(text->rect.ToScreen()(text->rect.Rect().Center())))
          << text->Text() << " on " << size.x;
  }
  EXPECT_FALSE(reveal->FindDescendant("CustomizeButton")->IsActive());
  reveal->FindDescendant("NextButton")->Get<KovraButton>()->Press();
  EXPECT_TRUE(world::Await([] { return UIScreenManager::NextScreen() == UIScreenType::Login; }));
  EXPECT_FALSE(talk());
}

TEST_F(NewCars, TooWeakForARaceLeadToTheirUpgrade) {
  const Row<DRace> race = Data_Gameplay::VersusRaces().Item(0);
  race->gameMode->SelectCar(
      Storage::User().GarageData().GetTypeOfCarFromGarage(Data_Cars::car().Item("focus"), LoanedCars::Exclude));
  const auto popup = UIPopupManager::Open(UIPopupType::Races_UpgradeRequired, UpgradeRequired{race, 526});
  world::Play(1);
  popup->object->FindDescendant("UpgradeButton")->Get<KovraButton>()->Press();
  const auto garage = [&] { return popups->GetPopupInstance<GarageCarPopup>(UIPopupType::Garage_Car); };
  ASSERT_TRUE(world::Await([&] { return garage(); }));
  EXPECT_EQ(garage()->SelectedCar()->id, "focus");
}

TEST_F(NewCars, WithoutCardsLeadToTheStore) {
  const Row<DCar> focus = Data_Cars::car().Item("focus");
  GarageCarPopupSettings settings;
  settings.GarageViewData.CarList = {focus};
  GarageCarPopup::Open(settings);
  world::Play(2);
  const auto own = Storage::User().GarageData().GetTypeOfCarFromGarage(focus, LoanedCars::Exclude);
  const auto popup = GaragePurchasePopup::ShowGaragePurchasePopup(own, {}, {}, {});
  world::Play(1);
  popup->object->FindDescendant("ShopButton")->Get<KovraButton>()->Press();
  EXPECT_TRUE(world::Await([] { return UIScreenManager::GetActiveScreen() == "Store"; }));
  EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen());
}

TEST_F(NewCars, WonInASeriesAreShownWithTheNumberOfRaces) {
  const auto focus = Storage::User().GarageData().GetTypeOfCarFromGarage(Data_Cars::car().Item("focus"), LoanedCars::Exclude);
  const auto series = MakeShared<SpecialEventInfo>(Row<DGameMode>(Data_Series::Series().HeroEscort()));
  for (const auto& [button, leadsTo] : {std::pair("NextButton", "Race"), {"CustomizeButton", "Garage"}}) {
    CarChallengeRevealModule::SetCar(focus, series);
    CarRevealScreen::OpenCarChallengeReveal();
    ASSERT_TRUE(IsAt(UIScreenType::CarReveal));
    world::Play(5);
    const Ref<SceneObject> reveal = UIScreenManager::GetCurrentScreenInstance()->object->FindDescendant("CarChallengeRevealModule");
    EXPECT_THAT(Texts(reveal),
        testing::IsSupersetOf({testing::HasSubstr("FOCUS"), testing::HasSubstr(std::to_string(series->GetRacesTotal()))}));
    for (const char* part : {"Headline", "Info"}) EXPECT_EQ(reveal->FindDescendant(part)->Get<CanvasGroup>()->Alpha(), 1) << part;
    reveal->FindDescendant(button)->Get<KovraButton>()->Press();
    EXPECT_TRUE(world::Await([&] { return !UIScreenManager::Transitioning() && UIScreenManager::GetActiveScreen() == leadsTo; }));
  }
}

// Another bonus may follow the one that contained the cars.
TEST_F(Interface, CarsOfABonusAreRevealedOneByOneAndLeadBackToTheStart) {
  SignIn();
  Storage::User().TutorialData().SetAllTutorialsAsCompleted();
  Storage::Set("account_name", std::string("Ann"));
  Go(UIScreenType::UserStart);
  for (const char* car : {"gtx", "civic"}) CarRevealModule::RegisterRevealCar(Data_Cars::car().Item(car));
  CarRevealScreen::OpenCarReveal();
  ASSERT_TRUE(world::Await(
      [] { return UIScreenManager::CurrentScreen() == UIScreenType::CarReveal && !UIScreenManager::Transitioning(); }));
  const Ref<CarRevealModule> reveal =
      UIScreenManager::GetCurrentScreenInstance()->object->FindDescendant("CarRevealModule")->Get<CarRevealModule>();
  reveal->HandleNextButton();  // only ends the animation
  const Ref<Transform> info = reveal->object->FindDescendant("CarHeroInfo")->Transform();
  world::Play(.6);  // it is still sliding in
  const auto turn = [] {
    Screen::SetDeviceSize(Screen::Height(), Screen::Width());
    world::Play(2);
  };
  turn();
  const Vector3 place = info->LocalPosition();
  turn();
  turn();
  EXPECT_EQ(info->LocalPosition(), place) << "the device was turned meanwhile";
  EXPECT_EQ(reveal->object->FindDescendant("HeadlineGroup")->Get<CanvasGroup>()->Alpha(), 0) << "the headline was still to come";
  reveal->HandleNextButton();
  EXPECT_EQ(CarRevealModule::CountCarsToReveal(), 0u);
  reveal->HandleNextButton();
  EXPECT_EQ(UIScreenManager::NextScreen(), UIScreenType::None) << "the other car's show has only ended";
  reveal->HandleNextButton();
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::UserStart; }));
}
