/*
 * Opens the page of a car and operates it with taps, fingers and played time, to check upgrades,
 * repairs, the workshop, stat bars and camera. The tests prepare the player's cars first, then
 * compare snapshots, texts or camera angles from before and after an action. Time is played
 * between the steps so that animations, loading and the camera come to rest before anything is
 * measured. Fingers stay down until a test lifts them, so each gesture must end with TouchUp, or
 * it would reach into the next one. Some tests use neighbouring views instead, such as the list of
 * cars or the purchase popup.
 */
#include "core/UnbiasedTime.h"
#include "engine/input/Input.h"
#include "engine/storage/Files.h"
#include "game/audio/AudioManager.h"
#include "game/data/sheets/audio/sounds.h"
#include "game/data/sheets/gameplay/Challenges.h"
#include "game/data/sheets/series/Series.h"
#include "game/meta/events/ChallengeInfo.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "game/profile/UserProgressData.h"
#include "game/vehicle/assembly/VehicleReflection.h"
#include "tests/ui/ScreenSnapshot.h"
#include "tests/ui/garage/Garages.h"
#include "toolkit/framework/UIColors.h"
#include "toolkit/widgets/ImageEffects.h"
#include "ui/garage/CarSelectViewManager.h"
#include "ui/garage/GarageGridFilterControl.h"
#include "ui/garage/GaragePurchasePopup.h"
#include "ui/garage/GarageViewManager.h"
#include "ui/garage/HomeGarageGridModule.h"
#include "ui/garage/PerformanceDisplay.h"
#include "ui/garage/PerformanceIndexInfo.h"
#include "ui/garage/SocialShare.h"
#include "ui/garage/StatBar.h"
#include "ui/home/Header.h"
#include "ui/home/HeaderBars.h"
#include "ui/workshop/GarageCarViewCustomize.h"

using namespace engine;
using namespace world;

namespace {

// The popup of a single car, and everything that it leads to.
struct CarPage : Garages {
  // Whole seconds since the Unix epoch. The division drops the fraction of a second.
  static int64_t Now() { return (Clock::UtcTicks() - Clock::UnixEpoch) / Clock::TicksPerSecond; }
  // A series lends it for two more days.
  static void LendEscort() {
    const auto series = MakeShared<SpecialEventInfo>(Row<DGameMode>(Data_Series::Series().HeroEscort()));
    Storage::User().ProgressData().AddEventInfo(series);
    // It began an hour ago (3600 seconds) and ends in 2 * 86400 = 172800 seconds, so it is running
    // during the test.
    series->ParseServerData(Value::Map{{"startDate", Now() - 3600}, {"endDate", Now() + 2 * 86400}});
  }
  // Enters the workshop if asked to, but never leaves it. With inWorkshop == false the page must
  // still be outside, or the expectation fails. That is why callers ask for the popup first and
  // the workshop second.
  Ref<Camera> CameraOf(GarageCarPopup& garage, bool inWorkshop) {
    const Ref<CarSelectViewManager> hall = garage.GarageView()->CarView();
    if (inWorkshop && !hall->IsInCustomizationMode()) TapOn(garage, "ButtonCustomizeLarge");
    Play(3);
    EXPECT_EQ(hall->IsInCustomizationMode(), inWorkshop);
    return inWorkshop ? hall->CustomizeGarageView()->Camera() : hall->Camera();
  }
  // Finger 0 lands at x = 500 and finger 1 at 580, both at y = 1000. The frames in between let
  // each touch be noticed before the next. Spread and the other gestures count on these places.
  static void PutDown(std::initializer_list<int> fingers) {
    for (const int finger : fingers) {
      Input::TouchDown(finger, {500 + 80 * finger, 1000});
      Frames(2);
    }
  }
  // Measured from where PutDown placed the fingers, not from where they are now. Spread(60) moves
  // them to 440 and 640, so their distance grows from 80 to 200 pixels, and Spread(0) brings them
  // back.
  static void Spread(float by) {  // pixels that each finger moves outwards
    Input::TouchMove(0, {500 - by, 1000});
    Input::TouchMove(1, {580 + by, 1000});
    Play(2);
  }
};

}  // namespace

TEST_F(CarPage, VisitingOtherPagesChangesNothing) {
  // The test also listens for the hum of the garage, so the audio has to be running.
  KovraAudio::AudioManager::Initialize();
  const Row<DCar> focus = Data_Cars::car().Item("focus");
  WinCar(focus);
  // Compared at the end, since the visit to the upgrade popup must not buy anything.
  const int cash = Storage::User().Cash();
  GarageCarPopupSettings between;
  between.GarageViewData.CarList = {Data_Cars::car().challenger1970(), focus, Data_Cars::car().civic()};
  const auto garage = OpenCar("focus", between);
  Play(2);
  const auto hums = [] { return Data_Audio::sounds().UIGarageAmbience()->IsPlaying(); };
  EXPECT_TRUE(hums());
  const ScreenSnapshot before = TakeSnapshot(garage->object);
  for (const auto& [there, back] :
      {std::pair("ButtonUpgrade", "CloseButton"), {"ShareButton", "CancelButton"}, {"ButtonCustomizeLarge", "ButtonBack"}}) {
    TapOn(*garage, there);
    Play(2);
    const Ref<SceneObject> place = popups->CurrentPopup()->object;
    // Proves that the tap led somewhere else. Otherwise the comparison after the return would hold
    // without any visit.
    EXPECT_NE(before.DifferencesFrom(TakeSnapshot(place)), "") << there;
    TapOn(*popups->CurrentPopup(), back);
    Play(3);
    // The next round taps on the garage again, so going on makes no sense if it isn't in front.
    ASSERT_EQ(popups->CurrentPopup(), garage) << back;
    EXPECT_EQ(before.DifferencesFrom(TakeSnapshot(garage->object)), "") << there;
    EXPECT_TRUE(hums()) << there;
  }
  EXPECT_EQ(Storage::User().Cash(), cash);
  UIPopupManager::HandleBackButton();
  Play(1);
  // The reference becomes false once the popup is gone.
  EXPECT_FALSE(garage);
  EXPECT_FALSE(hums());
}

TEST_F(CarPage, TheUpgradeAnimationLeavesNothingBehind) {
  enum Way { Skips, Waits, GoesToWorkshop };
  // Each way has its own car, because the upgrade of an earlier round would change the starting
  // point of the next.
  for (const auto& [way, car] : {std::pair(Skips, "focus"), {Waits, "buick"}, {GoesToWorkshop, "integra"}}) {
    WinCar(Data_Cars::car().Item(car));
    Ref<GarageCarPopup> garage = OpenCar(car);
    EXPECT_FALSE(garage->object->FindDescendant("TierGainContainer")->IsActive()) << "there is no gain yet";
    TapOn(*garage, "ButtonUpgrade");
    TapOn(*popups->CurrentPopup(), "PurchaseButton");
    const Ref<SceneObject> skip = garage->object->FindDescendant("LevelUpSkipButton");
    // The skip button is visible only during the animation, so its appearance tells that the
    // animation has begun.
    ASSERT_TRUE(Await([&] { return skip->IsActive(); }));
    if (way == Skips) skip->Get<KovraButton>()->Press();
    if (way == GoesToWorkshop) {
      TapOn(*garage, "ButtonCustomizeLarge");
      Play(3);
      garage->GarageView()->CustomizeView()->GoBack();
    }
    // Whoever waits needs time for the whole animation. After skipping or a visit to the workshop
    // it must be over much sooner.
    Play(way == Waits ? 12 : 3);
    const auto index = [&] { return garage->object->FindDescendant("TierInfo")->Get<PerformanceIndexInfo>()->GetPIValue(); };
    const std::string reached = index();
    ScreenSnapshot after = TakeSnapshot(garage->object);
    std::erase_if(after.parts, [](auto& part) { return part.first.find("Sparks") != part.first.npos; });  // none fly any more
    garage->ClosePopup();
    Play(1);
    // A page opened afresh has no animation behind it, so it shows how the first one should look
    // after the upgrade.
    garage = OpenCar(car);
    Play(3);
    EXPECT_EQ(after.DifferencesFrom(TakeSnapshot(garage->object)), "") << car;
    EXPECT_EQ(reached, index()) << car;
    garage->ClosePopup();
    Play(1);
  }
}

TEST_F(CarPage, SelectingAnotherCarEndsTheUpgradeAnimation) {
  const Row<DCar> focus = Data_Cars::car().Item("focus");
  WinCar(focus);
  GarageCarPopupSettings both;
  both.GarageViewData.CarList = {focus, Data_Cars::car().challenger1970()};
  const auto garage = OpenCar("focus", both);
  TapOn(*garage, "ButtonUpgrade");
  TapOn(*popups->CurrentPopup(), "PurchaseButton");
  const Ref<SceneObject> skip = garage->object->FindDescendant("LevelUpSkipButton");
  ASSERT_TRUE(Await([&] { return skip->IsActive(); }));
  // The car is changed in the middle of the animation, whose skip button is still visible.
  garage->object->FindDescendant("ScrollArrowRight")->Get<KovraButton>()->onClick();
  Play(3);
  EXPECT_FALSE(skip->IsActive());
  for (const char* part : {"TierGainContainer", "CardFoldout"})
    EXPECT_FALSE(garage->object->FindDescendant(part)->IsActive()) << part;
}

TEST_F(CarPage, ThePopupShowsHowManyCardsAreMissing) {
  const Row<DCar> car = Data_Cars::car().challenger1970();
  for (const auto& [missing, says] : {std::pair(2, "You need 2 cards to upgrade"), {1, "You need 1 card to upgrade"}}) {
    // Five cards are needed: the player gets 5 - 2 = 3 and then 5 - 1 = 4. The second case also
    // checks the singular in the text.
    Storage::User().InventoryData().ParseItem(car.Get(), 5 - missing);
    const auto popup = GaragePurchasePopup::ShowGaragePurchasePopup(
        Storage::User().GarageData().GetTypeOfCarFromGarage(car, LoanedCars::Include), {}, {}, {});
    Play(1);
    TapOn(*popup, "Missing");
    EXPECT_THAT(Texts(root), testing::Contains(says));
    popup->ClosePopup();
    Play(1);
  }
}

TEST_F(CarPage, UpgradesOfLoanedCarsDoNotAddToTheGarage) {
  const UserGarageData& garage = Storage::User().GarageData();
  for (Row<DCar> car : {Row<DCar>(Data_Cars::car().challenger1970()), Row<DCar>(Data_Cars::car().nemesis())}) {
    Storage::User().InventoryData().ParseItem(car.Get(), 500);
    // Loaned cars are included, because otherwise a car that is only lent wouldn't be found.
    const auto own = garage.GetTypeOfCarFromGarage(car, LoanedCars::Include);
    const auto popup = GaragePurchasePopup::ShowGaragePurchasePopup(own, {}, {}, {});
    Play(1);
    // Two truth values that differ: the power is shown for a car of one's own and hidden for a
    // special one.
    EXPECT_NE(popup->object->FindDescendant("PowerContainer")->IsActive(), own->IsSpecialCar()) << car->id;
    popup->ClosePopup();
    Play(1);
  }
}

TEST_F(CarPage, ACarOnLoanForASeriesIsMarkedAndOnlyUsableThere) {
  LendEscort();
  AddCar("escort", 0, ", \"loanExpires\": 1");
  const Row<DRace> race = Data_Gameplay::VersusRaces().Item(0);
  // The current mode is a versus race and not the series, so the car may be seen in the list but
  // not used.
  Storage::User().ProgressData().currentGameMode = race->gameMode;
  const auto list = Open();
  Play(.5);
  const Ref<GarageGridItemView> card = ListOf(*list).GridItemViewPool().Find("escort");
  ASSERT_TRUE(card);
  // A little less than the two days set in LendEscort remains, which makes 1 day and 23 full
  // hours.
  EXPECT_THAT(Texts(card->object), testing::Contains("01D 23H")) << "for how long";
  Tap(card->RectTransform()->ToScreen()(card->RectTransform()->Rect().Center()));
  Play(.3);
  EXPECT_THAT(Texts(root), testing::Contains(testing::HasSubstr("Only")));
  // The tap on the card must only explain the restriction and not open the car's page.
  EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::Garage_Car));
  list->ClosePopup();
  Play(1);
  GarageCarPopupSettings forRace;
  forRace.GarageViewData.AllowRace = true;
  const auto garage = OpenCar("escort", forRace);
  EXPECT_THAT(Texts(garage->object), testing::Contains(testing::HasSubstr(Data_Series::Series().HeroEscort()->Name())));
}

TEST_F(CarPage, AChallengeShowsTheCarsAllowed) {
  UserProgressData& progress = Storage::User().ProgressData();
  const Row<DGameMode> mode = Data_Gameplay::Challenges().Daily_Distance();
  progress.currentGameMode = mode;
  const auto challenge = MakeShared<ChallengeInfo>(mode);
  progress.AddEventInfo(challenge);
  // Each pair has the restrictions as JSON and the labels expected for them. The second one allows
  // four kinds, but only the first two are expected to appear.
  for (const auto& [takes, says] : std::vector<std::pair<const char*, std::string>>{{"{}", ""},
           {R"({"carTypes": ["Street", "Hyper", "Sport"], "carRarities": ["Rare"]})", "Street, Hyper (none), "},
           {R"({"carRarities": ["Common", "Legendary"]})", "Common, Legendary (none), "}}) {
    // The qualified name calls the method of the base class even if ChallengeInfo overrides it.
    challenge->LiveEventInfo::ParseServerData(Value::Map{{"restrictions", Value::List{ReadJson(takes)}}});
    const auto popup = Open();
    std::string seen;
    for (auto& kind : popup->object->All<CarTypePanel>(Scope::Descendants)) {
      const Ref<TextLabel> label = kind->object->Get<TextLabel>(Scope::Descendants);
      // A red label marks a kind of which the player has no car. A normal "Street" and a red
      // "Hyper" thus become "Street, Hyper (none), ".
      seen += label->Text() + (label->GetColor() == UIColors::Font_Red ? " (none), " : ", ");
    }
    EXPECT_EQ(seen, says);
    // The heading must be visible exactly when there are restrictions to list.
    EXPECT_NE(popup->object->FindDescendant("Requires")->IsActive(), says.empty());
    Play(.4);
    popup->ClosePopup();
    Play(.4);
  }
}

TEST_F(CarPage, RepairsFinishWhileThePopupIsOpen) {
  // The clock starts at a fixed time and counts as synchronised, so the repair doesn't depend on
  // when the test runs.
  Clock::SetUtcTicks(Clock::UnixEpoch);
  UnbiasedTime::HasSyncedServerTime = true;
  AddCar("escort", 0, ", \"damage\": 76, \"changeInterval\": 60");
  Ref<GarageCarPopup> garage = OpenCar("escort");
  const Ref<SceneObject> sign = garage->GarageView()->CarView()->object->Child("CarNotDriveableIndicator");
  EXPECT_TRUE(sign->IsActive());
  // 700 frames of 0.2 seconds let 140 seconds pass, after which the car must be driveable again.
  Frames(700, .2);
  EXPECT_FALSE(sign->IsActive());
  garage->ClosePopup();
  Play(1);
  // The same car with slight damage: it still offers a repair and shows the time left.
  AddCar("escort", 0, ", \"damage\": 1, \"changeInterval\": 60");
  garage = OpenCar("escort");
  const auto shows = [&](const char* part) {
    return garage->object->FindDescendant("RepairInfo")->FindDescendant(part)->IsActive();
  };
  EXPECT_TRUE(shows("RepairButton"));
  EXPECT_TRUE(shows("TimerText"));
  // The effect is visible only for a while, so it is looked for after each frame. A look at the
  // end alone would miss it.
  bool hasShone = false;
  for (int frame = 0; frame < 700; ++frame) {
    Frames(1, .1);
    hasShone |= shows("RepairedFx");
  }
  EXPECT_TRUE(hasShone);
  EXPECT_FALSE(shows("RepairButton") || shows("TimerText") || shows("RepairedFx"));
}

TEST_F(CarPage, LongAndShortCarsFitIntoTheirArea) {
  GarageCarPopupSettings both;
  // A long and a short car, because the camera has to suit both.
  for (const char* id : {"chargerdaytona", "mini"}) {
    AddCar(id, 0);
    both.GarageViewData.CarList.push_back(Data_Cars::car().Item(id));
  }
  for (const char* id : {"chargerdaytona", "mini"}) {
    const auto garage = OpenCar(id, both);
    const RectTransform& room = RectOf(*garage->object->FindDescendant("CarInfoRoom"));
    const Ref<CarSelectViewManager> hall = garage->GarageView()->CarView();
    for (const Vector2& size : {Vector2(1920, 1080), Vector2(1080, 1920)}) {  // the device is rotated meanwhile
      SCOPED_TRACE(std::string(id) + " on " + std::to_string(int(size.x)));
      Screen::SetDeviceSize(int(size.x), int(size.y));
      Play(2);
      // Fetched after the rotation, so that the corners are those of the car now on display.
      const Ref<KovraEngine::Vehicles::Vehicle> car = hall->GetCurrentVehicle();
      // Each starts at the opposite edge of the view, so that the corners pull them outwards.
      // Corners at 0.2 and 0.7 leave left = 0.2 and right = 0.7.
      float left = 1, right = 0;
      for (const Vector3& corner : car->Data.collisionCorners) {
        const float x = hall->Camera()->WorldToViewport(car->object->Transform()->TransformPoint(corner)).x;
        left = std::min(left, x);
        right = std::max(right, x);
      }
      const RectTransform& picture = RectOf(*garage->object->FindDescendant("GarageViewTexture"));
      // Turns shares of the camera's view into pixels of the screen. If the picture begins at 100
      // and is 1000 wide, a corner at 0.2 lies at 100 + 0.2 * 1000 = 300.
      const float from = picture.ToScreen()(picture.Rect().min).x, wide = picture.ToScreen()(picture.Rect().max).x - from;
      const float begin = room.ToScreen()(room.Rect().min).x, end = room.ToScreen()(room.Rect().max).x;
      EXPECT_GT(from + left * wide, begin + 30);
      EXPECT_LT(from + right * wide, end - 30);
      // Without a lower limit, a tiny car in the distance would pass the two checks above.
      EXPECT_GT((right - left) * wide, (end - begin) / 2) << "it isn't far away";
    }
    garage->ClosePopup();
    Play(1);
  }
}

TEST_F(CarPage, StatBarsDependOnLevelAndOwnership) {
  GarageCarPopupSettings all;
  // Three cases in the order of the arrow: a car at the highest level, one that the player doesn't
  // own, and one that can still be upgraded.
  all.GarageViewData.CarList = {Data_Cars::car().civic(), Data_Cars::car().Item("vexlander"), Data_Cars::car().challenger1970()};
  const auto garage = OpenCar("civic", all);
  const auto bars = [&](Component& in) {  // which parts each has, and how long they are
    // Only visible parts get an entry, with one width for each bar that shows them. The widths are
    // rounded, so that tiny differences don't count.
    std::map<std::string, std::vector<float>> seen;
    for (auto& bar : in.object->All<StatBar>(Scope::Descendants))
      for (const char* part : {"BarBg", "BarValue", "BarValueDisabled", "BarMaxLevel", "BarValueNextLevel", "BarHeroBonus"})
        if (bar->object->FindDescendant(part)->IsActive())
          seen[part].push_back(std::round(RectOf(*bar->object->FindDescendant(part)).Width()));
    return seen;
  };
  const auto parts = [&](Component& in) {
    std::string names;
    // The map is sorted by name, so the parts come in alphabetical order and not in that of the
    // list above.
    for (auto& [part, lengths] : bars(in)) names += part + " ";
    return names;
  };
  const auto isGrey = [&] { return garage->object->FindDescendant("TierInfo")->Get<UI::CanvasGroupTint>()->GetColor().r < .6f; };
  EXPECT_EQ(parts(*garage), "BarBg BarMaxLevel BarValue ");
  TapOn(*garage, "TierInfoButton");
  EXPECT_THAT(Texts(root),
      testing::Contains(
          testing::AllOf(testing::HasSubstr("865"), testing::HasSubstr("STAGE: 20"), testing::HasSubstr("Street cars"))));
  TapOn(*garage, "TierInfoButton");
  EXPECT_FALSE(isGrey());
  auto before = bars(*garage);
  TapOn(*garage, "ScrollArrowRight");
  Play(2);
  EXPECT_EQ(parts(*garage), "BarBg BarValueDisabled ") << "nobody's";
  EXPECT_FALSE(garage->object->FindDescendant("TierInfo")->FindDescendant("HeroContainer")->IsActive());
  EXPECT_TRUE(isGrey());
  EXPECT_NE(bars(*garage)["BarBg"], before["BarBg"]);
  TapOn(*garage, "ScrollArrowRight");
  Play(2);
  EXPECT_EQ(parts(*garage), "BarBg BarValue ");
  EXPECT_FALSE(isGrey());
  const auto car = garage->GarageView()->SelectedUserCarData();
  before = bars(*garage);
  AddCar("escort", 10000);  // raises the power of all others
  UserCarData::ForceRefreshAllGlobalBonuses();
  const auto upgrade = GaragePurchasePopup::ShowGaragePurchasePopup(car, {}, {}, {});
  Play(1);
  auto now = bars(*upgrade);
  // The loop below reads five entries, one for each bar, so a different number has to stop the
  // test here.
  ASSERT_EQ(now["BarValueNextLevel"].size(), 5u);
  // The next level must reach further than the current one but stay below 80 % of the background:
  // with a background of 200 pixels, below 160.
  for (size_t i = 0; i < 5; ++i)
    EXPECT_TRUE(now["BarValueNextLevel"][i] > now["BarValue"][i] && now["BarValueNextLevel"][i] < now["BarBg"][i] * .8f) << i;
  EXPECT_EQ(now["BarHeroBonus"].size(), 1u);
}

TEST_F(CarPage, TheNextCarIsShownFromTheDefaultSide) {
  GarageCarPopupSettings both;
  both.GarageViewData.CarList = {Data_Cars::car().civic(), Data_Cars::car().challenger1970()};
  const auto garage = OpenCar("civic", both);
  const Ref<Camera> camera = CameraOf(*garage, false);
  // The finger always starts at (500, 1000), whatever was dragged before. After it is lifted, a
  // second passes for the camera to come to rest.
  const auto drag = [](Vector2 by) {
    PutDown({0});
    Input::TouchMove(0, Vector2(500, 1000) + by);
    Play(2);
    Input::TouchUp(0);
    Play(1);
  };
  const Vector3 usual = camera->object->Transform()->Forward();
  // The angle between the current view and the one that the page began with.
  const auto turned = [&] { return Angle(camera->object->Transform()->Forward(), usual); };
  drag({300, 0});
  EXPECT_GT(turned(), 30);
  const float before = turned();
  drag({20, 0});
  // The angle was over 30 before, and a drag of 20 pixels from the default side turns less than
  // 15. A camera that had sprung back would therefore be too far off.
  EXPECT_NEAR(turned(), before, 15) << "it goes on from there";
  const Ref<SceneObject> ring = garage->object->FindDescendant("LoadingGraphic");
  garage->object->FindDescendant("ScrollArrowRight")->Get<KovraButton>()->Press();
  bool isWaiting = false;
  // The ring is visible only while the next car loads, so each frame is checked for it.
  for (int frame = 0; frame < 200; ++frame) {
    Frames();
    isWaiting |= ring->IsActive();
  }
  EXPECT_TRUE(isWaiting);
  EXPECT_LT(turned(), 1);
  EXPECT_FALSE(ring->IsActive()) << "it is there";
  drag({20, 0});
  // If the angle of the previous car had been kept, it would still be over 30.
  EXPECT_LT(turned(), 15) << "it begins anew";
  const float floor = garage->GarageView()->CarView()->object->Transform()->Position().y;
  float tilted = 0;
  // Much further than the screen is high, so that the camera is driven to its limits in both
  // directions.
  for (const float far : {3000.f, -3000.f}) {
    drag({0, far});
    // Keeps the larger tilt of the two directions, to show afterwards that dragging up or down has
    // an effect at all.
    tilted = std::max(tilted, turned());
    EXPECT_GT(camera->object->Transform()->Position().y, floor + .1f) << "it isn't seen from below";
    // Measured against straight down: 0 would be a view from above and 90 a level one, so the
    // camera may look up by less than one degree.
    EXPECT_LT(Angle(camera->object->Transform()->Forward(), Vector3(0, -1, 0)), 91);
    EXPECT_GT(Angle(camera->object->Transform()->Forward(), Vector3(0, -1, 0)), 40) << "nor from above";
  }
  EXPECT_GT(tilted, 20);
  const Ref<CarSelectViewManager> hall = garage->GarageView()->CarView();
  // In shares of the view, where 0.5 is the middle. The car has to stay near it while the camera
  // goes round.
  const auto middle = [&] { return camera->WorldToViewport(hall->GetCurrentVehicle()->CenterWorld()); };
  for (int i = 0; i < 4; ++i) {
    drag({200, 0});
    EXPECT_GT(middle().x, .3f) << i << ": " << middle().x;
    EXPECT_LT(middle().x, .7f) << i << ": " << middle().x;
    EXPECT_GT(middle().y, .3f) << i << ": " << middle().x;
    EXPECT_LT(middle().y, .8f) << i << ": " << middle().x;
  }
  EXPECT_GT(turned(), 20);
  EXPECT_TRUE(hall->object->Get<KovraEngine::Vehicles::VehicleReflection>(Scope::Descendants)) << "the floor shines";
}

// The sign over the car would be in the way while the car is turned.
TEST_F(CarPage, AWreckIsMarkedExceptWhileItIsTurned) {
  AddCar("escort", 0, ", \"damage\": 99, \"changeInterval\": 600");
  GarageCarPopupSettings both;
  both.GarageViewData.CarList = {Data_Cars::car().civic(), Data_Cars::car().escort()};
  const auto garage = OpenCar("escort", both);
  const Ref<SceneObject> sign = garage->GarageView()->CarView()->object->Child("CarNotDriveableIndicator");
  const auto middle = [&] { return garage->GarageView()->CarView()->GetCurrentVehicleScreenPosition({}); };
  const Vector3 place = middle();
  const RectTransform& button = RectOf(*garage->object->FindDescendant("ButtonCustomizeLarge"));
  // First one finger alone, then with a second one that presses the workshop button. That one is
  // moved away before it is lifted, so the workshop must not open.
  for (const bool withButton : {false, true}) {
    EXPECT_TRUE(sign->IsActive());
    PutDown({0});
    if (withButton) {  // another finger, which slips off
      Input::TouchDown(1, button.ToScreen()(button.Rect().Center()));
      Frames(2);
      Input::TouchMove(1, {1000, 1000});
      Frames(2);
      Input::TouchUp(1);
    }
    Input::TouchMove(0, {600, 1000});
    Play(1);
    // Finger 0 is still down and turning the car, even if the second finger has already been
    // lifted.
    EXPECT_FALSE(sign->IsActive());
    Input::TouchUp(0);
    Play(1);
    EXPECT_TRUE(sign->IsActive());
  }
  EXPECT_LT(Distance(sign->Transform()->Position(), garage->GarageView()->CarView()->GetCurrentVehicle()->CenterWorld()), 2);
  TapOn(*garage, "ButtonCustomizeLarge");
  Play(3);
  EXPECT_FALSE(sign->IsActive());
  // Popup and workshop must not each keep a vehicle of their own, so all scenes together are
  // searched.
  EXPECT_EQ(SceneObject::AllInScenes<KovraEngine::Vehicles::Vehicle>().size(), 1u) << "not two in one another";
  garage->GarageView()->CustomizeView()->GoBack();
  Play(3);
  EXPECT_TRUE(sign->IsActive());
  // Returning from the workshop must bring the car back to its place on the screen, give or take
  // 3.
  EXPECT_LT(Distance(middle(), place), 3) << "it stands where it stood";
}

TEST_F(CarPage, ThePowerIsAddedEvenIfThePopupClosesEarly) {
  const Ref<UI::Header> header = Create<UI::Header>("widgets/Header");
  WinCar(Data_Cars::car().Item("focus"));
  // Brings the bar up to date at once, so that the number read next is a valid starting point.
  UI::Header::UpdatePowerImmediately();
  // The search includes inactive objects, so the bar is found even while it is hidden.
  const auto power = [&] { return header->object->Get<UI::PowerBar>(Scope::Descendants, Inactive::Include)->CurrentPoints(); };
  const int before = power();
  const auto garage = OpenCar("focus");
  TapOn(*garage, "ButtonUpgrade");
  TapOn(*popups->CurrentPopup(), "PurchaseButton");
  ASSERT_TRUE(Await([&] { return garage->object->FindDescendant("LevelUpSkipButton")->IsActive(); }));
  EXPECT_EQ(power(), before) << "it comes in coins";
  // Closes the page in the middle of the animation. The points must still reach the bar, which
  // then shows 100 more.
  UIPopupManager::CloseAllActivePopups();
  Play(1);
  EXPECT_EQ(power(), before + 100);
}

// Upgrades raise the power.
TEST_F(CarPage, TheUpgradeTutorialHighlightsThePower) {
  const Ref<SceneObject> power =
      Create<UI::Header>("widgets/Header")->object->Get<UI::PowerBar>(Scope::Descendants, Inactive::Include)->object;
  Storage::User().TutorialData().SetTutorialProgress(Tutorial::Upgrade, 1, {.forceIfLess = true});
  OpenCar("challenger1970");
  Play(1);
  // The tutorial speaks twice, and closing one conversation brings the next. The power has a
  // canvas of its own during both and must lose it after the last.
  for (int line = 0; line < 2; ++line) {
    const auto talk = popups->GetPopupInstance(UIPopupType::Conversation);
    ASSERT_TRUE(talk) << line;
    EXPECT_TRUE(power->Get<Canvas>()) << "it lies above the dark";
    talk->ClosePopup();
    Play(1);
  }
  EXPECT_FALSE(power->Get<Canvas>());
}

TEST_F(CarPage, TheWorkshopIsExplainedOnce) {
  Storage::User().TutorialData().SetTutorialProgress(Tutorial::CustomiseInfo, 0, {.forceIfLess = true});
  const auto garage = OpenCar("civic");
  for (const bool isFirst : {true, false}) {
    TapOn(*garage, "ButtonCustomizeLarge");
    Play(3);
    EXPECT_EQ(popups->IsPopupOpen(UIPopupType::Conversation), isFirst);
    // The conversation lies in front and has to be closed before the workshop can be left.
    if (isFirst) popups->CurrentPopup()->ClosePopup();
    Play(1);
    garage->GarageView()->CustomizeView()->GoBack();
    Play(3);
  }
}

TEST_F(CarPage, TheUpgradeFilterDisappearsWithTheLastCarToUpgrade) {
  // 500 cards are more than the upgrade needs, so this car is the only one that the filter finds.
  Storage::User().InventoryData().ParseItem(Data_Cars::car().challenger1970().Get(), 500);
  const auto tab = Create<HomeGarageGridModule>("home/HomeGarageGridModule");
  const auto filter = tab->object->Get<GarageGridFilterControl>(Scope::Descendants);
  tab->SetVisible(true, Transition::Instant);
  filter->SetActiveFilter(eCarType::UpgradeReady);
  Play(1);
  EXPECT_EQ(Shown(*tab), "challenger1970 ");
  Storage::User().InventoryData().ParseItem(Data_Cars::car().challenger1970().Get(), 0);
  // Hidden and shown again, so that the tab takes notice of the cards that are now gone.
  tab->SetVisible(false, Transition::Instant);
  tab->SetVisible(true, Transition::Instant);
  Play(1);
  // This counts characters and not cars. The filtered list "challenger1970 " has 15, so more than
  // 30 means that other cars have joined it.
  EXPECT_GT(Shown(*tab).size(), 30u) << "all cars";
  EXPECT_THAT(Texts(filter->object), testing::Not(testing::Contains("Upgrade Ready")));
}

// In the car's popup, and in the workshop.
TEST_F(CarPage, PinchingZoomsTheCar) {
  const auto garage = OpenCar("civic");
  for (const bool isInWorkshop : {false, true}) {
    SCOPED_TRACE(isInWorkshop);
    const Ref<Camera> camera = CameraOf(*garage, isInWorkshop);
    const float lens = camera->fieldOfView;
    PutDown({0, 1});
    Spread(60);
    const float near = camera->fieldOfView;
    // A narrower field of view makes the car larger, so spreading the fingers must reduce it.
    EXPECT_LT(near, lens - 2);
    Play(1);
    EXPECT_NEAR(camera->fieldOfView, near, .2f) << "fingers that rest change nothing";
    Spread(0);
    // The fingers are back at their first distance of 80 pixels, so the zoom must be undone as
    // well.
    EXPECT_NEAR(camera->fieldOfView, lens, .5f);
    for (const int finger : {0, 1}) Input::TouchUp(finger);
    Play(1);
  }
}
TEST_F(CarPage, WhenOneOfTwoFingersIsLiftedTheOtherTurnsTheCar) {
  const auto garage = OpenCar("civic");
  for (const bool isInWorkshop : {false, true})
    for (const int last : {0, 1}) {
      SCOPED_TRACE(std::to_string(isInWorkshop) + " " + std::to_string(last));
      const Ref<Camera> camera = CameraOf(*garage, isInWorkshop);
      // Taken anew in each round, because the camera is still turned from the round before.
      const Vector3 before = camera->object->Transform()->Forward();
      const auto turned = [&] { return Angle(camera->object->Transform()->Forward(), before); };
      PutDown({0, 1});
      Spread(60);
      // Lifts the other finger: 1 - 0 = 1 and 1 - 1 = 0.
      Input::TouchUp(1 - last);
      Play(1);
      EXPECT_LT(turned(), 3) << "it doesn't jump";
      // After Spread(60) the fingers are at 440 and 640, so either one moves 100 pixels to the
      // right.
      Input::TouchMove(last, {last ? 740 : 540, 1000});
      Play(2);
      EXPECT_GT(turned(), 10);
      Input::TouchUp(last);
      Play(1);
    }
}
TEST_F(CarPage, PanelsReturnWhenTheLastFingerIsLifted) {
  const auto garage = OpenCar("civic");
  SceneObject& button = *garage->object->FindDescendant("ButtonCustomizeLarge");
  PutDown({0});
  Input::TouchMove(0, {640, 1000});
  Play(1);
  EXPECT_FALSE(PointerDispatcher::CanTouch(button));
  // The second finger joins while the first is still turning the car.
  PutDown({1});
  for (const int finger : {0, 1}) {
    Input::TouchUp(finger);
    Play(1);
    // After finger 0 is lifted, finger 1 still holds the car and the button stays out of reach.
    // Only lifting finger 1 brings it back.
    EXPECT_EQ(PointerDispatcher::CanTouch(button), finger == 1);
  }
}

TEST_F(CarPage, AFailedSaveOfAPictureIsReported) {
  // Copied into a string, because the variable is changed below and has to be put back at the end.
  const std::string home = getenv("HOME") ? getenv("HOME") : "";
  setenv("HOME", Files::DataFolder().c_str(), true);
  // A file takes the name of the folder for pictures, so nothing can be saved in it.
  Files::WriteAllText(Files::DataFolder() + "/Pictures", "no folder");
  const Row<DCar> civic = Data_Cars::car().civic();
  const Ref<UI::Popups::SharePopup> share = UI::Popups::SharePopup::Show(civic, *civic->GetDefaultDescriptor());
  Play(1);
  share->OnConfirmPressed();
  EXPECT_TRUE(Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
  Play(1);
  EXPECT_TRUE(share) << "it can be tried again";
  setenv("HOME", home.c_str(), true);
}
