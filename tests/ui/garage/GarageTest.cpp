/*
 * Plays through the garage's interface: the list of cars, the popup of a single car, upgrades,
 * repairs and the tutorial that leads a new player to the first race. The tests prepare the stored
 * user data, open a popup, let frames or seconds pass and tap parts that they find by name. Then
 * they read texts, switches and colours, or the string in which the race callback notes the chosen
 * cars. Popups open, load and close over several frames, so the waits between the steps are part
 * of the tests. Some tests look at every single frame, because they check what is seen in between.
 */
#include "engine/storage/Files.h"
#include "game/data/cars/DUpgradeData.h"
#include "game/data/sheets/ui/Copy/Garage.h"
#include "game/profile/UserProgressData.h"
#include "tests/ui/ScreenSnapshot.h"
#include "tests/ui/garage/Garages.h"
#include "toolkit/framework/MessagePopup.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/garage/GarageGridFilterControl.h"
#include "ui/garage/GarageGridObjective.h"
#include "ui/garage/GaragePurchasePopup.h"
#include "ui/garage/GarageRushPopup.h"
#include "ui/garage/HomeGarageGridModule.h"
#include "ui/garage/SocialShare.h"
#include "ui/garage/StatBar.h"
#include "ui/garage/UpgradeRequiredPopup.h"
#include "ui/home/Header.h"
#include "ui/workshop/GarageCarViewCustomize.h"
using namespace engine;
using namespace world;

namespace {

// The flag gives these tests a player whom the tutorial still guides: its conversation popup takes
// hold of the buttons to press, and a repair needs no popup of its own.
struct FirstGarage : Garages {
  FirstGarage() : Garages(true) {}
};

}  // namespace

TEST_F(Garages, TheBestCarsForTheRaceComeFirst) {
  auto popup = Open();
  // Shown() puts a space after each id, so the one at the end makes sure that the second id is
  // complete.
  EXPECT_THAT(Shown(*popup), testing::StartsWith("civic challenger1970 "));
  EXPECT_FALSE(UIPopupManager::Open(UIPopupType::Garage_CarsGrid, GarageGridPopupSettings()));  // one at a time
  auto& list = ListOf(*popup);
  EXPECT_TRUE(list.IsRecommended(Data_Cars::car().civic()));
  EXPECT_FALSE(list.IsRecommended(Data_Cars::car().nemesis()));
}

TEST_F(Garages, TheListShowsTheStateOfEachCar) {
  // The last argument is added to the JSON data of the car, hence the comma at its start.
  AddCar("escort", 0, ", \"damage\": 99, \"changeInterval\": 60");
  AddCar("focus", 0);
  AddCar("buick", 0, ", \"damage\": 40, \"changeInterval\": 600");
  Storage::User().InventoryData().ParseItem(Data_Cars::car().Item("focus").Get(), 500);  // cards
  std::string locked;
  // Looks for a car that a higher garage level would unlock, whichever the sheet offers; if
  // several do, the last one is taken.
  for (Row<DCar> car : DCar::AllCars())
    if (car->IsPlayable && car->IsUserLevelUnlocked() && !car->HasUserLevelUnlockBeenMet()) locked = car->id;
  std::set<std::array<float, 4>> frames;  // each state has its own colour
  // The signs are compared as one string, so they have to stand in the order of the loop that
  // collects them below, each followed by a space.
  for (const auto& [car, signs] : std::vector<std::pair<std::string, std::string>>{{"civic", "Complete "},
           {"challenger1970", "Cards "}, {"focus", "Cards Upgrade "}, {"escort", "Cards Repair Damage "},
           {"buick", "Cards Damage "}, {"nemesis", "Cards Lent "}, {locked, "Lock "}}) {
    // A list of this one car, since cars outside the visible part of a longer list have no view to
    // look at.
    const auto popup = Open({.CarFilter = std::make_shared<SingleCarFilter>(car)});
    const Ref<GarageGridItemView> view = ListOf(*popup).GridItemViewPool().Find(car);
    ASSERT_TRUE(view) << car;
    std::string seen;
    for (const std::string sign : {"Lock", "Complete", "Cards", "Upgrade", "Repair", "Damage", "Lent"})
      if (view->object->FindDescendant(sign)->IsActive()) seen += sign + " ";
    EXPECT_EQ(seen, signs) << car;
    const Color frame = view->object->FindDescendant("Frame")->Get<Graphic>()->GetColor();
    const bool isNew = frames.insert({frame.r, frame.g, frame.b, frame.a}).second;
    // Inserting fails for a colour that an earlier car had. Only the slightly damaged and the
    // locked car may share one.
    EXPECT_TRUE(isNew || signs == "Cards Damage " || signs == "Lock ") << car;
    const Color health = view->object->FindDescendant("Damage")->Get<ProgressBar>()->BarFillImage()->GetColor();
    // Reads as "if it is the escort, its bar is red"; the other cars pass.
    EXPECT_TRUE(car != "escort" || health.r > 2 * health.g) << "red";
    EXPECT_TRUE(car != "buick" || health.r < 2 * health.g);
    float left = 1;
    if (car == "escort") left = .01f;
    if (car == "buick") left = .6f;
    // The bar shows what the damage leaves: 99 leaves .01 and 40 leaves .6. For the other cars
    // "left" stays 1, and their bars aren't compared.
    EXPECT_TRUE(left == 1 || std::abs(view->object->FindDescendant("Damage")->Get<ProgressBar>()->GetValue() - left) < .02f) << car;
    // The popup needs time to open before it can be closed, and to close before the next one,
    // since a second list is refused while one is open.
    Play(.4);
    popup->ClosePopup();
    Play(.4);
  }
}

TEST_F(Garages, OnlyVisibleCarsHaveViews) {
  auto popup = Open();
  auto& list = ListOf(*popup);
  const size_t before = list.GridItemViewPool().InUse().size();
  // At least five views fill the screen, and no more than ten show that the rest of the cars have
  // none.
  EXPECT_GE(before, 5) << before;
  EXPECT_LE(before, 10) << before;
  list.ScrollTo(2500, .1f);
  Play(.5);
  const std::string later = Shown(*popup);
  // The civic was at the top, so its view must have gone to another car or back to the pool.
  EXPECT_EQ(later.find("civic"), later.npos) << later;
  // One space follows each id, so this counts the cars.
  EXPECT_GE(std::ranges::count(later, ' '), 5) << later;
}

TEST_F(Garages, EachCardShowsItsCarInGreyIfLocked) {
  const auto popup = Open({.CarFilter = std::make_shared<TypeCarFilter>(eCarType::Hyper)});
  // A set, so that two cards with the same picture make it smaller than the number of cards.
  std::set<Texture*> pictures;
  int locked = 0;
  const auto& cards = ListOf(*popup).GridItemViewPool().InUse();
  ASSERT_GT(cards.size(), 1u);
  for (auto& card : cards) {
    const Ref<RawImage> picture = card->object->FindDescendant("Picture")->Get<RawImage>();
    // A picture may arrive later than its card, so each one is awaited before it is compared.
    ASSERT_TRUE(Await([&] { return picture->IsEnabled() && picture->GetTexture(); })) << card->CarData()->id;
    pictures.insert(picture->GetTexture().Get());
    if (card->IsLocked()) ++locked;
    // The material makes the picture grey, so it has to be there for locked cars and missing for
    // the others.
    EXPECT_EQ(bool(picture->GetMaterial()), card->IsLocked()) << card->CarData()->id;
  }
  EXPECT_EQ(pictures.size(), cards.size());
  // Without a locked car among the cards, the check of the materials would have shown only half of
  // the rule.
  EXPECT_GT(locked, 0);
}

TEST_F(Garages, TheObjectiveCollapsesAndReturns) {
  for (const Vector2& size : {Vector2(1080, 1920), Vector2(1920, 1080)}) {
    Screen::SetDeviceSize(int(size.x), int(size.y));
    Play(.5);
    const auto popup = Open();
    Play(.5);
    const Ref<SceneObject> task = popup->object->Get<GarageGridObjective>(Scope::Descendants)->object;
    const RectTransform& strip = RectOf(*task->FindDescendant("Strip"));
    const auto seen = [&] { return task->FindDescendant("CharacterImage")->Get<RawImage>()->Alpha(); };
    // Computed anew at each call, since the strip moves: its centre in pixels of the screen, which
    // is also where a finger has to tap.
    const auto place = [&] { return strip.ToScreen()(strip.Rect().Center()); };
    const Vector2 open = place();
    const float arrow = RectOf(*task->FindDescendant("Arrow")).Angle();
    // How far the strip should travel: upright the objective collapses in its height, and across
    // in its width, until only the strip is left.
    const float room = size.x < size.y ? RectOf(*task).Height() - strip.Height() : RectOf(*task).Width() - strip.Width();
    EXPECT_EQ(seen(), 1);
    Tap(place());
    Play(1);
    EXPECT_EQ(seen(), 0);
    EXPECT_NEAR(Distance(place(), open), room, 3) << "all but its strip is gone";
    EXPECT_NEAR(std::abs(DeltaAngle(RectOf(*task->FindDescendant("Arrow")).Angle(), arrow)), 180, 1);
    const Vector2 closed = place();
    ListOf(*popup).ScrollTo(1500, .1f);
    Play(.5);
    EXPECT_LT(Distance(place(), closed), 2);
    // The last child is drawn above its siblings, so the objective has to stay at the end even
    // after scrolling has brought other views into use.
    EXPECT_EQ(&*task->Parent()->Children().back(), &*task) << "the cars pass under it";
    Tap(place());
    Play(1);
    EXPECT_LT(Distance(place(), open), 2);
    EXPECT_EQ(seen(), 1);
    popup->ClosePopup();
    Play(1);
  }
}

TEST_F(Garages, ChangesToACarUpdateTheList) {
  const auto popup = Open();
  Play(.5);
  // Finds the view again at each call, since the list may have given the car another one in the
  // meantime.
  const auto level = [&] {
    return ListOf(*popup).GridItemViewPool().Find("challenger1970")->object->FindDescendant("Level")->Get<TextLabel>()->Text();
  };
  const std::string before = level();
  popup->object->Get<GarageGridView>(Scope::Descendants)->OpenCar(Data_Cars::car().challenger1970());
  Play(2);
  // Changes the car while its own popup covers the list, so the list has to show the new level
  // when it returns.
  AddCar("challenger1970", 2000);
  popups->CurrentPopup()->ClosePopup();
  Play(1);
  EXPECT_NE(level(), before);
}

TEST_F(Garages, TheTabFollowsTheLanguage) {
  const auto tab = Create<HomeGarageGridModule>("home/HomeGarageGridModule");
  tab->SetVisible(true, Transition::Instant);
  Play(1);
  // The names of the filters are among the texts compared below, so their list has to be open.
  tab->object->Get<GarageGridFilterControl>(Scope::Descendants)->ShowFilterList();
  const std::vector<std::string> english = Texts(tab->object);
  DCopy::SetLanguage(DCopy::Language());  // as at every start
  DCopy::SetLanguage(DCopy::eLanguage::de);
  // The tab exists already and isn't created again, so it has to be told to write its texts anew.
  UIScreenManager::LanguageChanged();
  Play(1);
  // The English texts are looked for first. Otherwise a label that is missing altogether would
  // pass for a translated one.
  for (const char* text : {"All Cars", "Owned", "Your Collection"}) {
    EXPECT_THAT(english, testing::Contains(testing::StartsWith(text)));
    EXPECT_THAT(Texts(tab->object), testing::Not(testing::Contains(testing::StartsWith(text))));
  }
}

TEST_F(Garages, ARotationKeepsTheSameCarsVisible) {
  auto popup = Open();
  auto& list = ListOf(*popup);
  list.ScrollTo(2500, .1f);
  Play(.5);
  // The id up to the first space is the first visible car: "focus buick " would give "focus". It
  // is read from "before", which therefore has to be declared first.
  const std::string before = Shown(*popup), car = before.substr(0, before.find(' '));
  for (const auto& [width, height] : {std::pair(1920, 1080), {1080, 1920}, {1400, 1900}}) {
    engine::Screen::SetDeviceSize(width, height);
    Play(.3);
    EXPECT_TRUE(list.GridItemViewPool().Find(car)) << car << " on " << width << " x " << height;
  }
}

TEST_F(Garages, FiltersNarrowTheList) {
  auto popup = Open();
  auto filter = popup->object->Get<GarageGridFilterControl>(Scope::Descendants);
  filter->SetActiveFilter(eCarType::Owned);
  Frames(3);
  // The nemesis is only lent to the player, but this filter counts it among the owned cars.
  EXPECT_EQ(Shown(*popup), "civic challenger1970 nemesis ");
  Play(.4);
  filter->ShowFilterList();
  const auto choices = filter->object->All<CarsGridFilterButton>(Scope::Descendants);
  for (auto& choice : choices)
    EXPECT_EQ(choice->object->FindDescendant("Mark")->IsActive(), choice->CarType() == eCarType::Owned) << int(choice->CarType());
  popup->HandleBackButton();
  EXPECT_FALSE(filter->IsFilterListOpen());
  EXPECT_FALSE(popup->IsClosing());  // only the list closes
  popup->ClosePopup();
  Frames(3);
  // The previous list had to be closed first, as only one can be open. A car filter passed with
  // the settings replaces the player's choice.
  auto restricted = Open({.CarFilter = std::make_shared<SingleCarFilter>("challenger1970")});
  EXPECT_EQ(Shown(*restricted), "challenger1970 ");
  EXPECT_FALSE(restricted->object->Get<GarageGridFilterControl>(Scope::Descendants));  // nothing to choose
  Play(.4);
  restricted->HandleBackButton();
  Frames(3);
  // A Ref turns false once its object is destroyed, so this tells that the back button closed the
  // whole popup.
  EXPECT_FALSE(restricted);
}

TEST_F(Garages, ACarIsTakenToTheRace) {
  auto popup = Open();
  Play(.4);
  // Taps the middle of the car's view and returns the popup that this opens, or an empty Ref if
  // there is none.
  auto tap = [&](Row<DCar> car) {
    const Ref<RectTransform> rect = ListOf(*popup).GridItemViewPool().Find(car->id)->RectTransform();
    Tap(rect->ToScreen()(rect->Rect().Center()));
    Play(2);
    return popups->GetPopupInstance<GarageCarPopup>(UIPopupType::Garage_Car);
  };
  auto garage = tap(Data_Cars::car().challenger1970());
  ASSERT_TRUE(garage);
  EXPECT_EQ(garage->SelectedCar(), Data_Cars::car().challenger1970());
  // The list stays open below the car's popup and only its canvas is switched off, so that it can
  // return as it was.
  EXPECT_FALSE(popup->Canvas()->IsEnabled());
  EXPECT_TRUE(GarageCarPopup::cachedGarageCarPopupSettings);
  garage->ClosePopup();
  EXPECT_FALSE(GarageCarPopup::cachedGarageCarPopupSettings) << "who closes it doesn't want it back";
  Play(.5);
  EXPECT_TRUE(popup->Canvas()->IsEnabled());
  EXPECT_FALSE(garage);
  garage = tap(Data_Cars::car().civic());
  TapOn(*garage, "ButtonRace");
  // The string grows with each call of the callback, so the comparison also shows that the car was
  // chosen just once.
  EXPECT_EQ(selections, "civic.");
}

TEST_F(Garages, NothingFlashesUpBetweenTheListAndACar) {
  auto popup = Open();
  Play(.4);
  const Ref<RectTransform> car = ListOf(*popup).GridItemViewPool().Find("civic")->RectTransform();
  // The touch is sent step by step, so that the loop below can look at every frame after the
  // finger is lifted.
  Input::TouchDown(0, car->ToScreen()(car->Rect().Center()));
  Frames(2);
  Input::TouchUp(0);
  Ref<GarageCarPopup> garage;
  for (int frame = 0; frame < 60; ++frame) {
    Frames(1);
    garage = popups->GetPopupInstance<GarageCarPopup>(UIPopupType::Garage_Car);
    const bool isGarageSeen = garage && garage->object->Parent()->Get<CanvasGroup>()->Alpha() > 0;
    // Exactly one of the two must be visible in each frame: both would overlap, and neither would
    // let the background flash up. The popup exists before it is shown, so its alpha decides.
    ASSERT_NE(popup->Canvas()->IsEnabled(), isGarageSeen) << frame;
  }
  EXPECT_TRUE(garage);
}

TEST_F(Garages, TheListReturnsHoweverSoonACarIsClosed) {
  auto popup = Open();
  // With 0 the car's popup is closed before a single frame has passed, with 1 in the middle of its
  // opening. In both cases the list must not stay hidden.
  for (const int frames : {0, 1}) {
    popup->object->Get<GarageGridView>(Scope::Descendants)->OpenCar(Data_Cars::car().civic());
    Frames(frames);
    UIPopupManager::CloseAllActivePopupsOfType(UIPopupType::Garage_Car);
    Play(.1);
    EXPECT_TRUE(popup->Canvas()->IsEnabled()) << frames;
  }
}

TEST_F(Garages, CarsThatThePlayerLacksCannotRace) {
  GarageCarPopupSettings settings;
  settings.GarageViewData.CarList = {Data_Cars::car().escort(), Data_Cars::car().civic()};
  settings.GarageViewData.SelectedCar = Data_Cars::car().escort();
  settings.GarageViewData.AllowRace = true;
  auto garage = GarageCarPopup::Open(settings);
  auto shows = [&](const char* name) { return garage->object->FindDescendant(name)->IsSwitchedOn(); };
  Play(2);
  // The escort is the first car of the list, so there is nothing to its left, and without owning
  // it the player can neither race nor upgrade it.
  EXPECT_FALSE(shows("ButtonRace") || shows("ButtonUpgrade") || shows("ScrollArrowLeft"));
  EXPECT_TRUE(shows("UnlockInfoElements"));
  TapOn(*garage, "ScrollArrowRight");
  EXPECT_EQ(garage->SelectedCar(), Data_Cars::car().civic());
  EXPECT_TRUE(shows("ButtonRace"));
  EXPECT_FALSE(shows("ButtonUpgrade") || shows("ScrollArrowRight"));  // at its last level, and the last car
}

TEST_F(Garages, TheHeaderShowsTheLevelAboveACarsPopup) {  // an upgrade's coins fly there
  const Ref<SceneObject> level = Create<UI::Header>("widgets/Header")->object->FindDescendant("Power");
  for (const bool showsOnlyMoney : {true, false}) {
    // With only money shown, the header hides the level. The car's popup has to bring it up all
    // the same.
    UI::Header::SetInfoPanelVisible(true, {.showOnlyCashAndGold = showsOnlyMoney});
    const auto garage = GarageCarPopup::Open();
    Play(1);
    EXPECT_TRUE(level->IsSwitchedOn());
    garage->ClosePopup();
    Play(1);
    // Closing restores what was set before: the level disappears again if only money was shown,
    // and stays otherwise.
    EXPECT_NE(level->IsSwitchedOn(), showsOnlyMoney);
  }
}

TEST_F(Garages, TheHeadersButtonsAreHiddenAboveACarsPopup) {
  const Ref<SceneObject> header = Create<UI::Header>("widgets/Header")->object;
  const auto leadsAway = [&](const char* bar) { return header->FindDescendant(bar)->FindDescendant("PlusButton")->IsActive(); };
  // Both settings are tried, since closing the popup has to restore the earlier one and not simply
  // switch the buttons on.
  for (const bool leadThereAtAll : {true, false}) {
    UI::Header::SetCashAndGoldButtonsActive(leadThereAtAll);
    const auto garage = GarageCarPopup::Open();
    Play(1);
    EXPECT_FALSE(leadsAway("Cash") || leadsAway("Gold") || header->FindDescendant("SettingsButton")->IsActive());
    garage->ClosePopup();
    Play(1);
    EXPECT_EQ(leadsAway("Cash"), leadThereAtAll);
    EXPECT_EQ(leadsAway("Gold"), leadThereAtAll);
  }
}

TEST_F(Garages, TheNextCarSlidesInFromItsSide) {
  GarageCarPopupSettings settings;
  settings.GarageViewData.CarList = {Data_Cars::car().civic(), Data_Cars::car().challenger1970()};
  settings.GarageViewData.SelectedCar = Data_Cars::car().civic();
  auto garage = GarageCarPopup::Open(settings);
  Play(2);
  const Ref<CarSelectViewManager> view = garage->object->Get<GarageCarView>(Scope::Descendants)->CarView();
  // An empty vector stands for the car's middle; its place on the screen is where the next car has
  // to come to rest.
  const float middle = view->GetCurrentVehicleScreenPosition({}).x;
  garage->object->FindDescendant("ScrollArrowRight")->Get<KovraButton>()->onClick();
  std::vector<float> places;
  for (int frame = 0; frame < 120; ++frame) {
    Frames(1);
    // There may be no car while the next one is being built, so only frames with a car count.
    if (view->CarView()->Vehicle()) places.push_back(view->GetCurrentVehicleScreenPosition({}).x);
  }
  ASSERT_FALSE(places.empty());
  EXPECT_GT(places.front(), middle + 100);
  // From one frame to the next the car may stand still or move left, but not turn back, so it
  // doesn't overshoot the middle.
  EXPECT_TRUE(std::ranges::is_sorted(places, std::greater()));
  EXPECT_NEAR(places.back(), middle, 20);
}

TEST_F(Garages, PanelsAreHiddenWhileACarIsDragged) {
  GarageCarPopupSettings settings;
  settings.GarageViewData.CarList = {Data_Cars::car().challenger1970(), Data_Cars::car().civic()};
  settings.GarageViewData.SelectedCar = Data_Cars::car().challenger1970();
  const auto garage = GarageCarPopup::Open(settings);
  Play(3);
  // Taken after the popup has settled, since the same picture is expected again once the finger is
  // lifted.
  const ScreenSnapshot before = TakeSnapshot(garage->object);
  const Ref<CarSelectViewManager> view = garage->GarageView()->CarView();
  const auto nose = [&] {  // from the car's middle, in pixels to the right
    // The distance between the middle and a point two units ahead of it changes as the car turns,
    // but not if the whole car is shifted.
    return view->GetCurrentVehicleScreenPosition({0, 0, 2}).x - view->GetCurrentVehicleScreenPosition({}).x;
  };
  const float noseBefore = nose();
  const auto sees = [](const ScreenSnapshot& all, const char* part) {
    return std::ranges::any_of(all.parts, [&](auto& seen) { return seen.first.find(part) != std::string::npos; });
  };
  Input::TouchDown(0, {540, 1100});
  Frames(2);
  // The finger moves 40 pixels to the right and stays down, so the panels have to remain hidden
  // for the whole second.
  Input::TouchMove(0, {580, 1100});
  Play(1);
  for (const char* part : {"ButtonCustomize", "ScrollArrowRight"}) {
    // The part has to be in the earlier snapshot, or its absence from the later one would prove
    // nothing.
    EXPECT_TRUE(sees(before, part)) << part;
    EXPECT_FALSE(sees(TakeSnapshot(garage->object), part)) << part;
  }
  EXPECT_GT(std::abs(nose() - noseBefore), 9) << "it turns";
  Input::TouchUp(0);
  Play(1);
  EXPECT_EQ(before.DifferencesFrom(TakeSnapshot(garage->object)), "");
}

TEST_F(Garages, APictureOfACarIsSavedUnderANewNameThatIsShown) {
  // Copied into a string, since setenv may overwrite what getenv points to. The checks below are
  // all EXPECT, so a failure doesn't leave the test before HOME is put back.
  const std::string home = getenv("HOME") ? getenv("HOME") : "";
  setenv("HOME", Files::DataFolder().c_str(), true);  // keeps the pictures folder of the person who runs the tests clean
  const std::string earlier = Files::PicturesFolder() + "/Vexa Road civic.png";
  // Occupies the plain name, so the new picture has to take the one with a 2 and must leave this
  // file as it is.
  Files::WriteAllText(earlier, "of another look");
  const Row<DCar> civic = Data_Cars::car().civic();
  const Ref<UI::Popups::SharePopup> share = UI::Popups::SharePopup::Show(civic, *civic->GetDefaultDescriptor());
  Play(1);
  // The second press follows in the same frame, while the first one is still being handled.
  for (int i = 0; i < 2; ++i) share->OnConfirmPressed();
  EXPECT_TRUE(Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
  Play(1);
  EXPECT_FALSE(share);
  const std::string picture = Files::PicturesFolder() + "/Vexa Road civic 2.png";
  EXPECT_TRUE(Files::Exists(picture));
  EXPECT_EQ(Files::ReadAllText(earlier), "of another look");
  EXPECT_THAT(Texts(popups->CurrentPopup()->object), testing::Contains(testing::HasSubstr(picture)));
  setenv("HOME", home.c_str(), true);
}

TEST_F(Garages, AWeakCarHasToBeUpgradedFirst) {
  const Row<DRace> race = Data_Gameplay::VersusRaces().Item(0);
  // Written to the row of the sheet itself, so both popups see it: the first locks its race
  // button, and the second shows 5000 as the power needed.
  race->requiredPI = 5000;
  GarageCarPopupSettings settings;
  settings.GarageViewData.CarList = {Data_Cars::car().challenger1970()};
  settings.GarageViewData.SelectedRace = race;
  settings.GarageViewData.AllowRace = true;
  settings.OnRaceCarSelected = {screens.Get(), [this](Row<DCar> car) { selections += car->id; }};
  auto garage = GarageCarPopup::Open(settings);
  Play(2);
  EXPECT_TRUE(garage->object->FindDescendant("ButtonRacePILock")->IsActive());
  TapOn(*garage, "ButtonRace");
  // The button can still be tapped under its lock, but no car may be chosen for the race.
  EXPECT_EQ(selections, "");
  auto popup = UIPopupManager::Open(UIPopupType::Races_UpgradeRequired, UpgradeRequired{race, 611});
  Play(1);
  EXPECT_EQ(popup->object->FindDescendant("RacePILabel")->Get<TextLabel>()->Text(), "5000");
  TapOn(*popup, "UpgradeButton");
  EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen());  // those below it too
}

// Links to the garage can name a car to open.
TEST_F(Garages, TheTabOpensTheCarPassedToIt) {
  const auto tab = Create<HomeGarageGridModule>("home/HomeGarageGridModule");
  tab->SetVisible(true, Transition::Instant);
  const Row<DCar> car = Data_Cars::car().challenger1970();
  tab->ParseHistoryTag(car);
  Ref<GarageCarPopup> garage;
  // Starts right after the car was passed on, without a wait, so that the first frames are checked
  // as well.
  for (int frame = 0; frame < 60; ++frame) {
    Frames(1);
    garage = popups->GetPopupInstance<GarageCarPopup>(UIPopupType::Garage_Car);
    const bool isGarageSeen = garage && garage->object->Parent()->Get<CanvasGroup>()->Alpha() > 0;
    // In each frame either the tab or the car's popup is visible, never both or neither. For the
    // popup its alpha counts, since it exists before it is shown.
    ASSERT_NE(tab->RectTransform()->parts.canvas->IsEnabled(), isGarageSeen) << frame;
  }
  ASSERT_TRUE(garage);
  EXPECT_EQ(garage->SelectedCar(), car);
}

TEST_F(Garages, AnUpgradeCanMakeACarStrongEnough) {
  const Row<DCar> focus = Data_Cars::car().Item("focus");
  WinCar(focus);
  UserData& user = Storage::User();
  const Row<DRace> race = Data_Gameplay::VersusRaces().Item(0);
  // Asks for exactly the power of level 1, so that the car just won is too weak, and a single
  // upgrade is enough to open the lock.
  race->requiredPI = DUpgradeData::GetUpgradeData(focus)->CalculatePI(1);
  GarageCarPopupSettings settings;
  settings.GarageViewData.CarList = {focus};
  settings.GarageViewData.SelectedRace = race;
  settings.GarageViewData.AllowRace = true;
  auto garage = GarageCarPopup::Open(settings);
  ASSERT_TRUE(Await([&] { return garage->GarageView()->IsLoadingComplete(); }));
  Play(1);
  const Ref<SceneObject> lock = garage->object->FindDescendant("ButtonRacePILock");
  ASSERT_TRUE(lock->IsActive());
  EXPECT_TRUE(garage->object->FindDescendant("ButtonCustomizeSmall")->IsActive());
  EXPECT_FALSE(garage->object->FindDescendant("ButtonCustomizeLarge")->IsActive()) << "upright the race takes its place";
  TapOn(*garage, "ButtonUpgrade");
  const auto upgrade = popups->GetPopupInstance<GaragePurchasePopup>(UIPopupType::Garage_Purchase);
  EXPECT_EQ(upgrade->object->FindDescendant("LevelText")->Get<TextLabel>()->Text(), UICopy::Garage_LevelX()->Vars(1));
  // Read before the purchase and compared afterwards with what was paid. The player starts with
  // 50000 in cash, so a price of "1,500" would have to leave 48500.
  const std::string price = upgrade->object->FindDescendant("PurchasePriceText")->Get<TextLabel>()->Text();
  TapOn(*upgrade, "PurchaseButton");
  // Only the lock is awaited: it may disappear before the animation has reached the label with the
  // level.
  EXPECT_TRUE(Await([&] { return !lock->IsActive(); }));
  EXPECT_EQ(StringHelpers::FormatValueCommas(50000 - user.Cash()), price);
  const Ref<TextLabel> level = garage->object->FindDescendant("ButtonUpgrade/LevelText")->Get<TextLabel>();
  const std::string before = level->Text();
  // Goes on frame by frame and stops in the very one in which the text changes, since the label
  // has to be nearly transparent just then. The limit of 600 frames ends the loop if the text
  // stays the same.
  for (int i = 0; i < 600 && level->Text() == before; ++i) Frames(1);
  EXPECT_NE(level->Text(), before);
  EXPECT_LT(level->Multiplier().a, .1f) << "the old one fades out first";
}

TEST_F(Garages, SkippingTheUpgradeAnimationShowsTheNewLevelAtOnce) {
  const Row<DCar> focus = Data_Cars::car().Item("focus");
  WinCar(focus);
  GarageCarPopupSettings settings;
  settings.GarageViewData.CarList = {focus};
  const auto garage = GarageCarPopup::Open(settings);
  ASSERT_TRUE(Await([&] { return garage->GarageView()->IsLoadingComplete(); }));
  Play(1);
  const auto level = [&] { return garage->object->FindDescendant("ButtonUpgrade/LevelText")->Get<TextLabel>()->Text(); };
  const std::string before = level();
  TapOn(*garage, "ButtonUpgrade");
  TapOn(*popups->GetPopupInstance<GaragePurchasePopup>(UIPopupType::Garage_Purchase), "PurchaseButton");
  // The skip button appears with the animation, while the label still has to show the old level.
  ASSERT_TRUE(Await([&] { return garage->object->FindDescendant("LevelUpSkipButton")->IsActive(); }));
  EXPECT_EQ(level(), before);
  garage->object->FindDescendant("LevelUpSkipButton")->Get<KovraButton>()->onClick();
  Frames(2);
  EXPECT_NE(level(), before);
}

TEST_F(Garages, TheFirstUpgradeLeadsToTheRace) {
  const Row<DCar> focus = Data_Cars::car().Item("focus");
  WinCar(focus);
  GarageCarPopupSettings settings;
  // The second car gives the popup an arrow to the right, which is tapped later.
  settings.GarageViewData.CarList = {focus, Data_Cars::car().challenger1970()};
  settings.GarageViewData.AllowRace = true;
  auto garage = GarageCarPopup::Open(settings);
  ASSERT_TRUE(Await([&] { return garage->GarageView()->IsLoadingComplete(); }));
  Play(1);
  UserTutorialData& tutorials = Storage::User().TutorialData();
  tutorials.SetTutorialProgress(Tutorial::Upgrade, 1, {.forceIfLess = true});
  TapOn(*garage, "ButtonUpgrade");
  // Searched for in the whole scene: while the finger points at the button, it hangs below the
  // conversation popup, so its ancestors tell whether it is pointed at.
  const Ref<SceneObject> buy = SceneObject::Find("PurchaseButton");
  EXPECT_TRUE(buy->Get<UI::Popups::ConversationPopup>(Scope::Ancestors)) << "a finger points at it";
  Tap(RectOf(*buy).ToScreen()(RectOf(*buy).Rect().Center()));
  Play(1);
  ASSERT_TRUE(Await([&] { return tutorials.IsTutorialCompleted(Tutorial::Upgrade); }));
  TapOn(*garage, "ScrollArrowRight");
  // The tap on the arrow must not lead to the other car while the finger is still to come.
  EXPECT_TRUE(garage->SelectedCar() == focus) << "the player is elsewhere when the finger comes";
  EXPECT_FALSE(popups->GetPopupInstance<UI::Popups::ConversationPopup>(UIPopupType::Conversation));
  // The finger to the race appears only after the upgrade has been shown, so it is missing before
  // this wait and there after it.
  Play(6.5);
  EXPECT_TRUE(popups->GetPopupInstance<UI::Popups::ConversationPopup>(UIPopupType::Conversation));
}

// The car is on loan for a series.
TEST_F(Garages, ACarOnLoanCannotRaceElsewhere) {
  const Row<DRace> race = Data_Gameplay::VersusRaces().Item(0);
  Storage::User().ProgressData().currentGameMode = race->gameMode;
  GarageCarPopupSettings settings;
  settings.GarageViewData.CarList = {Data_Cars::car().nemesis()};
  settings.GarageViewData.SelectedRace = race;
  settings.GarageViewData.AllowRace = true;
  const auto garage = GarageCarPopup::Open(settings);
  Play(2);
  for (const char* button : {"ButtonRace", "ButtonCustomizeSmall", "ButtonCustomizeLarge"})
    EXPECT_FALSE(garage->object->FindDescendant(button)->IsActive()) << button;
}

// The button is still visible while the upgrade to the car's last level is being shown.
TEST_F(Garages, NoUpgradeIsSoldBeyondTheLastLevel) {
  AddCar("civic", 9000);
  GarageCarPopupSettings settings;
  settings.GarageViewData.CarList = {Data_Cars::car().Item("civic")};
  auto garage = GarageCarPopup::Open(settings);
  ASSERT_TRUE(Await([&] { return garage->GarageView()->IsLoadingComplete(); }));
  Play(1);
  // Changes the stored car behind the open popup, whose button still belongs to the earlier state.
  // The tap therefore has to look at the car itself and not at what is visible.
  AddCar("civic", 10000);
  ASSERT_TRUE(garage->object->FindDescendant("ButtonUpgrade")->IsActive());
  TapOn(*garage, "ButtonUpgrade");
  EXPECT_FALSE(popups->GetPopupInstance<GaragePurchasePopup>(UIPopupType::Garage_Purchase));
}

// The game was closed while the tutorial's upgrade was on its way to the server: the cards are spent, so no step of the tutorial is
// left.
TEST_F(Garages, TheUpgradeTutorialEndsIfItsUpgradeWasMade) {
  UserTutorialData& tutorials = Storage::User().TutorialData();
  tutorials.SetTutorialProgress(Tutorial::Upgrade, 2, {.forceIfLess = true});
  GarageCarPopupSettings settings;
  settings.GarageViewData.CarList = {Data_Cars::car().challenger1970()};
  auto garage = GarageCarPopup::Open(settings);
  ASSERT_TRUE(Await([&] { return garage->GarageView()->IsLoadingComplete(); }));
  Play(1);
  EXPECT_TRUE(tutorials.IsTutorialCompleted(Tutorial::Upgrade));
  // No conversation may lie above the car's popup, as there is nothing left for a finger to point
  // at.
  EXPECT_EQ(popups->CurrentPopup(), garage);
}

TEST_F(Garages, EachCarShowsItsStateAndRequirements) {
  Storage::User().CalculateUserLevel();
  // The interval counts minutes: 600 are ten hours, of which "09H 59M" are left by the time the
  // texts are read.
  AddCar("escort", 0, ", \"damage\": 60, \"changeInterval\": 600");
  Storage::User().InventoryData().ParseItem(Data_Cars::car().challenger1970().Get(), 500);  // cards
  // Only some texts of each popup are listed, and others may appear beside them. "500/5" are the
  // cards the player has and those the upgrade takes, so the escort, which got none, shows "0/5".
  for (const auto& [id, says] : std::vector<std::pair<const char*, std::vector<std::string>>>{
           {"civic", {"CIVIC EJ1", "Honda", "865<size=70%><color=#97a3ac>/865</color></size>", "Common", "Street", "Customize"}},
           {"challenger1970", {"Muscle", "Upgrade", "<size=72%>LV</size>1", "500/5", "Customize"}},
           {"escort", {"Upgrades power\non all cars", "09H 59M", "0/5"}}, {"nemesis", {"Special Car"}},
           {"fenyr", {"Raise your garage level to unlock this car", "20"}}, {"focus", {"Find this car in reward cases"}},
           {"gtx", {"Raise your garage level to unlock this car", "4"}}}) {
    GarageCarPopupSettings settings;
    settings.GarageViewData.CarList = {Data_Cars::car().Item(id)};
    const auto garage = GarageCarPopup::Open(settings);
    Play(2);
    EXPECT_THAT(Texts(garage->object), testing::IsSupersetOf(says));
    garage->ClosePopup();
    Play(1);
  }
  const auto own = [](Row<DCar> car) { return Storage::User().GarageData().GetTypeOfCarFromGarage(car, LoanedCars::Include); };
  GaragePurchasePopup::ShowGaragePurchasePopup(own(Data_Cars::car().challenger1970()), {}, {}, {});
  EXPECT_THAT(Texts(popups->CurrentPopup()->object), testing::IsSupersetOf({"611", "+11", "+3.0%", "500/5", "Upgrade", "1,500"}));
  UIPopupManager::CloseAllActivePopups();
  Play(1);
  GarageRushPopup::ShowRushRepairPopup(own(Data_Cars::car().escort()), {});
  Play(1);
  // Here the whole popup is compared, in order. The placeholder stands for the time left, which
  // depends on the moment.
  EXPECT_THAT(Texts(popups->CurrentPopup()->object), testing::ElementsAre("Speed Up", "Repaired in", testing::_, "Repair", "168"));
}

TEST_F(Garages, AVideoSavesNoMoreTimeThanIsLeft) {
  for (const bool isLong : {true, false}) {
    // The second round replaces the escort of the first. With 600 minutes the offer to wait less
    // is shown, with 60 it isn't.
    AddCar("escort", 0, isLong ? ", \"damage\": 60, \"changeInterval\": 600" : ", \"damage\": 2, \"changeInterval\": 60");
    GarageRushPopup::ShowRushRepairPopup(
        Storage::User().GarageData().GetTypeOfCarFromGarage(Data_Cars::car().escort(), LoanedCars::Include), {});
    EXPECT_EQ(popups->CurrentPopup()->object->FindDescendant("Less")->IsSwitchedOn(), isLong);
    UIPopupManager::CloseAllActivePopups();
    Play(1);
  }
}

TEST_F(Garages, ThePopupLeadsToTheStoreIfCardsAreMissing) {
  const auto car = Storage::User().GarageData().GetTypeOfCarFromGarage(Data_Cars::car().challenger1970(), LoanedCars::Include);
  const auto popup = GaragePurchasePopup::ShowGaragePurchasePopup(car, {}, {}, {});
  // No cards are added here, unlike in the tests that upgrade this car, so the way to the store
  // takes the place of the purchase.
  EXPECT_TRUE(popup->object->FindDescendant("ShopCallToAction")->IsActive());
  EXPECT_FALSE(popup->object->FindDescendant("PurchaseButton")->IsActive());
}

TEST_F(Garages, GainsAreWrittenInThePlayersLanguage) {
  const auto car = Storage::User().GarageData().GetTypeOfCarFromGarage(Data_Cars::car().challenger1970(), LoanedCars::Include);
  DCopy::SetLanguage(DCopy::Language());  // as at every start
  DCopy::SetLanguage(DCopy::eLanguage::de);
  const auto popup = GaragePurchasePopup::ShowGaragePurchasePopup(car, {}, {}, {});
  for (const Ref<StatBar>& bar : popup->object->All<StatBar>(Scope::Descendants)) {
    const std::string gain = bar->object->FindDescendant("LabelStatIncrease")->Get<TextLabel>()->Text();
    // German separates decimals with a comma, so a gain like "+3.0%" has to become "+3,0%".
    EXPECT_NE(gain.find(','), gain.npos) << gain;
    EXPECT_EQ(gain.find('.'), gain.npos) << gain;
  }
}

TEST_F(Garages, AWreckIsRepairedBeforeItRaces) {
  AddCar("escort", 0, ", \"damage\": 99, \"changeInterval\": 60");
  GarageCarPopupSettings settings;
  settings.GarageViewData.CarList = {Data_Cars::car().escort()};
  settings.GarageViewData.AllowRace = true;
  settings.OnRaceCarSelected = {screens.Get(), [this](Row<DCar> car) { selections += car->id; }};
  const auto garage = GarageCarPopup::Open(settings);
  Play(2);
  const Color condition = garage->object->FindDescendant("RepairInfo")->FindDescendant("BarFill")->Get<Image>()->GetColor();
  EXPECT_GT(condition.r, condition.g * 2) << "red";
  // The tap has to open the repair instead of calling the callback, so no car is noted.
  TapOn(*garage, "ButtonRace");
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::Garage_Rush));
  EXPECT_TRUE(selections.empty());
}

// Otherwise a second press on the button, while nothing seems to happen, would delete the next preset.
TEST_F(Garages, TheSpinnerBlocksInputWhileAPresetIsDeleted) {
  Create<UI::Spinner>("widgets/Spinner");
  // Hidden at first, so that it is visible below only if the deletion shows it.
  UI::Spinner::Hide();
  AddCar("civic", 10000, R"(, "slots": 5, "bodykitSlots": {"1": "Car=civic;Paint=paint_gloss_redatomic"})");
  GarageCarPopupSettings settings;
  settings.GarageViewData.CarList = {Data_Cars::car().civic()};
  const auto garage = GarageCarPopup::Open(settings);
  ASSERT_TRUE(Await([&] { return garage->GarageView()->IsLoadingComplete(); }));
  Play(1);
  // The refusal comes first, as the preset has to be still there when the second round deletes it.
  for (const bool isSure : {false, true}) {
    garage->GarageView()->CustomizeView()->DeletePreset(0);
    Play(1);
    const auto question = popups->GetPopupInstance<UI::Popups::MessagePopup>(UIPopupType::Message);
    if (isSure) question->OnConfirmPressed();
    else question->OnCancelPressed();
    bool isWaiting = false;
    for (int frame = 0; frame < 60; ++frame) {
      Frames(1);
      // The spinner may be gone again after a few frames, so one sighting within the 60 is enough.
      isWaiting |= UI::Spinner::IsVisible();
    }
    EXPECT_EQ(isWaiting, isSure);
  }
}

TEST_F(Garages, ACarOnLoanCanOnlyRace) {
  GarageCarPopupSettings settings;
  const Row<DCar> escort = Data_Cars::car().escort();
  AddCar("escort", 0, ", \"damage\": 99, \"changeInterval\": 60");  // the player's own car of this type is a wreck
  settings.GarageViewData.CarList = {escort};
  // The override replaces the player's own escort for this popup, so the race is open although
  // that car is a wreck.
  settings.GarageViewData.CarOverrides[escort] = {
      .AllowRace = true, .Descriptor = escort->GetDefaultDescriptor(), .UpgradeLevel = 9};
  settings.OnRaceCarSelected = {screens.Get(), [this](Row<DCar> car) { selections += car->id; }};
  settings.GarageViewData.AllowRace = true;
  auto garage = GarageCarPopup::Open(settings);
  Play(2);
  auto shows = [&](const char* name) { return garage->object->FindDescendant(name)->IsActive(); };
  EXPECT_TRUE(shows("ButtonRace"));
  EXPECT_TRUE(shows("OnLoanInfo"));
  EXPECT_FALSE(
      shows("ButtonUpgrade") || shows("ButtonCustomizeSmall") || shows("ButtonCustomizeLarge") || shows("UnlockInfoElements"));
  // The power has to be that of the borrowed level 9 and not that of the player's own car.
  const int powerOnLoan = DUpgradeData::GetUpgradeData(escort)->CalculatePI(9);
  EXPECT_EQ(garage->object->FindDescendant("ValueText")->Get<TextLabel>()->Text(), std::to_string(powerOnLoan));
  TapOn(*garage, "ButtonRace");
  // The car was chosen at once, without a detour to the repair of the player's own.
  EXPECT_EQ(selections, "escort");
}

TEST_F(FirstGarage, TheTutorialFingerLeadsToTheRace) {
  auto popup = Open();
  Play(1.5);
  auto tap = [&](const Ref<RectTransform>& rect) {
    Tap(rect->ToScreen()(rect->Rect().Center()));
    Play(1.5);
  };
  const Ref<RectTransform> civic = ListOf(*popup).GridItemViewPool().Find("civic")->RectTransform();
  // While the finger points at the civic, a tap elsewhere must not open a car.
  Tap({540, 1500});  // beside the car
  Play(.5);
  EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::Garage_Car));
  tap(civic);
  auto garage = popups->GetPopupInstance<GarageCarPopup>(UIPopupType::Garage_Car);
  ASSERT_TRUE(garage);
  tap(&RectOf(*SceneObject::Find("ButtonRace")));
  EXPECT_THAT(selections, testing::StartsWith("civic"));
}
TEST_F(FirstGarage, RepairsAreFree) {
  AddCar("escort", 0, ", \"damage\": 99, \"changeInterval\": 60");
  GarageRushPopup::ShowRushRepairPopup(
      Storage::User().GarageData().GetTypeOfCarFromGarage(Data_Cars::car().escort(), LoanedCars::Include), {});
  EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::Garage_Rush));
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::Conversation)) << "somebody says so";
}
TEST_F(FirstGarage, TheTutorialFingerFollowsItsTargetWhenTheDeviceRotates) {
  auto popup = Open();
  Play(1.5);
  auto isPointedAt = [](SceneObject& thing) { return bool(thing.Get<UI::Popups::ConversationPopup>(Scope::Ancestors)); };
  // Declared outside the loop, since the tap below needs the view from the last, upright round.
  Ref<RectTransform> civic;
  for (const Vector2& size : {Vector2(1920, 1080), Vector2(1080, 1920)}) {
    Screen::SetDeviceSize(int(size.x), int(size.y));
    Play(1);
    // Found anew after each rotation, as the list may have given the car another view.
    civic = ListOf(*popup).GridItemViewPool().Find("civic")->RectTransform();
    EXPECT_TRUE(isPointedAt(*civic->object));
    // Two opposite corners are enough to show that the whole view lies on the screen.
    for (const Vector2& corner : {civic->Rect().min, civic->Rect().max})
      EXPECT_TRUE((Box{Vector2(0), size}.Contains(civic->ToScreen()(corner))));
  }
  Tap(civic->ToScreen()(civic->Rect().Center()));
  Play(1.5);
  Screen::SetDeviceSize(1920, 1080);
  Play(1);
  EXPECT_TRUE(isPointedAt(*SceneObject::Find("ButtonRace")));  // on the car's own page, with the list behind it
}
