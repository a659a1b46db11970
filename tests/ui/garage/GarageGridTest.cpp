/*
 * Checks the list of cars in its two forms, the popup before a race and the tab of the home
 * screen. The tests cover which cars are listed, what each card shows, and the way from a card to
 * the car's popup and back. List and car popup exist at the same time while only one should be
 * seen, so several tests compare the visibility of both frame by frame. The last tests follow the
 * tutorial's finger, which moves its target into its own popup, so a target has to be searched for
 * outside its usual parent.
 */
#include "tests/ui/garage/Garages.h"
#include "ui/dialogue/ConversationPopup.h"
#include "ui/garage/GarageGridFilterControl.h"
#include "ui/garage/HomeGarageGridModule.h"

using namespace engine;
using namespace world;

namespace {

// The list of cars, before a race and in the home screen's tab. The list before a race is a popup, and so is a single car.
struct GarageGrid : Garages {
  // Shows a list with only this car, passes its card to the function, and closes the list.
  template <class F> void WithCardOf(const std::string& car, F look) {
    // With this filter the card is in view without scrolling, wherever the car would stand in the
    // full list.
    const auto list = OpenGrid({.CarFilter = std::make_shared<SingleCarFilter>(car)});
    const Ref<GarageGridItemView> card = CardOf(*list, car);
    // A failure leaves just this helper, not the test that called it, so a loop goes on with the
    // next car.
    ASSERT_TRUE(card) << car;
    look(*card);
    // The function may be done before the list has finished opening.
    WaitUntilOpen();
    Close(*list);
  }

  Ref<HomeGarageGridModule> OpenTab() {
    const auto tab = Create<HomeGarageGridModule>("home/HomeGarageGridModule");
    // Instant, so the tab doesn't have to be waited for.
    tab->SetVisible(true, Transition::Instant);
    return tab;
  }

  static Ref<GarageGridFilterControl> FilterOf(Component& list) {
    // Empty if the list has no filters, which one of the tests relies on.
    return list.object->Get<GarageGridFilterControl>(Scope::Descendants);
  }

  // Scrolls until none of the first cars is visible.
  static void ScrollDown(GarageGridPopup& list) {
    ListOf(list).ScrollTo(/*scrollOffset=*/2500, /*duration=*/.1f);
    // Longer than the scrolling takes, so the list is at rest afterwards.
    Play(.5);
  }

  // Taps the car's card, and returns the popup of the car.
  Ref<GarageCarPopup> TapOnCard(GarageGridPopup& list, const std::string& car) {
    // The card has to be in view, as CardOf() finds nothing to tap otherwise. The result can be
    // empty if no popup opened, so callers check it.
    TapOn(*CardOf(list, car)->RectTransform());
    Play(2);
    return CarPopup();
  }

  bool IsCarPopupVisible() {
    const Ref<GarageCarPopup> popup = CarPopup();
    // The popup exists before it can be seen: until it is ready, its parent's canvas group is
    // fully transparent.
    return popup && popup->object->Parent()->Get<CanvasGroup>()->Alpha() > 0;
  }
};

}  // namespace

// ---- which cars it shows

TEST_F(GarageGrid, TheBestCarsForTheRaceComeFirst) {
  const auto list = OpenGrid();
  std::vector<std::string> bestCars = ListedCars(*list);
  // Drops all but the first two. A shorter list would be filled up with empty names and fail the
  // next check.
  bestCars.resize(2);
  EXPECT_THAT(bestCars, testing::ElementsAre("civic", "challenger1970"));
  EXPECT_TRUE(ListOf(*list).IsRecommended(Car("civic")));
  EXPECT_FALSE(ListOf(*list).IsRecommended(Car("nemesis")));
}

TEST_F(GarageGrid, OpensOnlyOnce) {
  OpenGrid();
  // The second call returns an empty reference instead of another list.
  EXPECT_FALSE(UIPopupManager::Open(UIPopupType::Garage_CarsGrid, GarageGridPopupSettings()));
}

TEST_F(GarageGrid, OnlyVisibleCarsHaveViews) {
  const auto list = OpenGrid();
  const size_t viewCount = ListOf(*list).GridItemViewPool().InUse().size();
  // The range leaves room for rows that are partly visible, but rules out a view for each car in
  // the game.
  EXPECT_GE(viewCount, 5);
  EXPECT_LE(viewCount, 10);

  ScrollDown(*list);
  const std::vector<std::string> carsAfterScrolling = ListedCars(*list);
  EXPECT_THAT(carsAfterScrolling, testing::Not(testing::Contains("civic")));
  // The first cars must not just vanish: others have to take their place.
  EXPECT_THAT(carsAfterScrolling, testing::SizeIs(testing::Ge(5)));
}

TEST_F(GarageGrid, FiltersNarrowTheList) {
  const auto list = OpenGrid();
  const auto filter = FilterOf(*list);
  filter->SetActiveFilter(eCarType::Owned);
  Frames(3);
  // The car on loan counts as owned here.
  EXPECT_THAT(ListedCars(*list), testing::ElementsAre("civic", "challenger1970", "nemesis"));

  filter->ShowFilterList();
  // Goes through all choices, so a mark on a second one fails as well as a missing mark.
  for (auto& choice : filter->object->All<CarsGridFilterButton>(Scope::Descendants))
    EXPECT_EQ(IsShown(*choice, "Mark"), choice->CarType() == eCarType::Owned) << int(choice->CarType());
}

TEST_F(GarageGrid, TheBackKeyClosesTheListOfFiltersFirst) {
  const auto list = OpenGrid();
  const auto filter = FilterOf(*list);
  WaitUntilOpen();
  filter->ShowFilterList();
  // The first press is used up by the open list of filters. Only the second one reaches the popup,
  // whose reference is empty once it is destroyed.
  list->HandleBackButton();
  EXPECT_FALSE(filter->IsFilterListOpen());
  EXPECT_FALSE(list->IsClosing());
  list->HandleBackButton();
  Frames(3);
  EXPECT_FALSE(list);
}

TEST_F(GarageGrid, AListForOneCarHasNoFilters) {
  const auto list = OpenGrid({.CarFilter = std::make_shared<SingleCarFilter>("challenger1970")});
  EXPECT_THAT(ListedCars(*list), testing::ElementsAre("challenger1970"));
  // With a single car there is nothing to narrow, so the control itself is missing, not just
  // hidden.
  EXPECT_FALSE(FilterOf(*list));
}

TEST_F(GarageGrid, TheUpgradeFilterDisappearsWithTheLastCarToUpgrade) {
  // Makes this the only car that is ready for an upgrade.
  SetCards("challenger1970", 500);
  const auto tab = OpenTab();
  const auto filter = FilterOf(*tab);
  filter->SetActiveFilter(eCarType::UpgradeReady);
  Play(1);
  EXPECT_THAT(ListedCars(*tab), testing::ElementsAre("challenger1970"));

  SetCards("challenger1970", 0);
  // Hiding and showing the tab stands for a player who leaves it and comes back. The chosen filter
  // has no cars left by then, so the list has to fall back to all cars.
  tab->SetVisible(false, Transition::Instant);
  tab->SetVisible(true, Transition::Instant);
  Play(1);
  // The player has three cars, so more than three can't be the list of owned ones.
  EXPECT_THAT(ListedCars(*tab), testing::SizeIs(testing::Gt(3))) << "the list doesn't show all cars again";
  EXPECT_THAT(Texts(filter->object), testing::Not(testing::Contains("Upgrade Ready")));
}

TEST_F(GarageGrid, TheTabFollowsTheLanguage) {
  const auto tab = OpenTab();
  Play(1);
  FilterOf(*tab)->ShowFilterList();
  const std::vector<std::string> english = Texts(tab->object);

  DCopy::SetLanguage(DCopy::Language());  // the first call only stores the system's language, as at the game's first start
  DCopy::SetLanguage(DCopy::eLanguage::de);
  UIScreenManager::LanguageChanged();
  Play(1);
  for (const char* text : {"All Cars", "Owned", "Your Collection"}) {
    // Without this check, a text that had been renamed would pass as translated. Only the
    // beginning is compared, since more may follow in the same label.
    EXPECT_THAT(english, testing::Contains(testing::StartsWith(text)));
    EXPECT_THAT(Texts(tab->object), testing::Not(testing::Contains(testing::StartsWith(text))));
  }
}

TEST_F(GarageGrid, ARotationKeepsTheSameCarsVisible) {
  const auto list = OpenGrid();
  ScrollDown(*list);
  const std::string firstCar = ListedCars(*list).front();
  // The last size is close to a square, between the two usual shapes.
  for (const Vector2& size : {landscapeScreen, portraitScreen, Vector2(1400, 1900)}) {
    ResizeScreen(size);
    Play(.3);
    // The car needs a card after the rotation, but it may have moved to another place in the view.
    EXPECT_TRUE(CardOf(*list, firstCar)) << firstCar << " on " << size.x << " x " << size.y;
  }
}

// ---- the card of a car

static std::string FindLockedCar() {
  // Looks for a playable car that is unlocked by a level the player hasn't reached and that isn't
  // owned yet. Taking it from the data keeps the test independent of the levels set there.
  for (Row<DCar> car : DCar::AllCars()) {
    const bool needsHigherLevel = car->IsUserLevelUnlocked() && !car->HasUserLevelUnlockBeenMet();
    if (car->IsPlayable && needsHigherLevel && !Garages::OwnCar(car->id)) return car->id;
  }
  return "";
}

TEST_F(GarageGrid, CardsShowTheStateOfTheirCars) {
  AddWreck("escort");
  // Damaged but not broken: the card shows the damage without the sign for repair, which the wreck
  // has in addition.
  AddCar("buick", {.damage = 40, .secondsPerPercent = 600});
  AddCar("focus");
  SetCards("focus", 500);

  // "Cards": the cards for the next level; "Complete": the last level is reached.
  const std::pair<std::string, std::vector<std::string>> expectedSigns[] = {
      {"civic", {"Complete"}},
      {"challenger1970", {"Cards"}},
      {"focus", {"Cards", "Upgrade"}},
      {"escort", {"Cards", "Repair", "Damage"}},
      {"buick", {"Cards", "Damage"}},
      {"nemesis", {"Cards", "Lent"}},
      {FindLockedCar(), {"Lock"}},
  };
  for (const auto& [car, signs] : expectedSigns)
    WithCardOf(car, [&](GarageGridItemView& card) {
      // The signs are collected in the order of the loop below, and the expected lists have to
      // follow it. As the whole lists are compared, a sign too many fails like a missing one.
      std::vector<std::string> visibleSigns;
      for (const std::string sign : {"Lock", "Complete", "Cards", "Upgrade", "Repair", "Damage", "Lent"})
        if (IsShown(card, sign.c_str())) visibleSigns.push_back(sign);
      EXPECT_EQ(visibleSigns, signs) << car;
    });
}

TEST_F(GarageGrid, EachStateHasItsOwnFrameColor) {
  AddWreck("escort");
  AddCar("focus");
  SetCards("focus", 500);
  std::set<std::array<float, 4>> colors;
  // States of these cars: at the highest level, normal, ready for an upgrade, broken, on loan
  for (const char* car : {"civic", "challenger1970", "focus", "escort", "nemesis"})
    WithCardOf(car, [&](GarageGridItemView& card) {
      const Color frame = card.object->FindDescendant("Frame")->Get<Graphic>()->GetColor();
      // insert() reports false if the colour is already in the set. The opacity belongs to the
      // key, so frames that differ just in that count as different.
      const bool isNew = colors.insert({frame.r, frame.g, frame.b, frame.a}).second;
      EXPECT_TRUE(isNew) << car << " has the colour of another state";
    });
}

TEST_F(GarageGrid, TheDamageBarIsRedForABrokenCar) {
  AddWreck("escort");
  AddCar("buick", {.damage = 40, .secondsPerPercent = 600});
  const struct {
    const char* car;
    float condition;  // 1 without damage
    bool isRed;
  } cases[] = {
      {.car = "escort", .condition = .01f, .isRed = true},
      {.car = "buick", .condition = .6f, .isRed = false},
  };
  for (const auto& [car, condition, isRed] : cases)
    WithCardOf(car, [&](GarageGridItemView& card) {
      const Ref<ProgressBar> bar = card.object->FindDescendant("Damage")->Get<ProgressBar>();
      const Color color = bar->BarFillImage()->GetColor();
      // Red has to be more than twice as strong as green: (.9, .2) is red because .9 > .4, while
      // (.9, .8) isn't because .9 < 1.6.
      EXPECT_EQ(color.r > 2 * color.g, isRed) << car;
      // Damage of 40 % leaves a condition of .6. The tolerance lets the wreck's bar be anywhere up
      // to .03, including empty.
      EXPECT_NEAR(bar->GetValue(), condition, .02f) << car;
    });
}

TEST_F(GarageGrid, LockedCarsAreGray) {
  const auto list = OpenGrid({.CarFilter = std::make_shared<TypeCarFilter>(eCarType::Hyper)});
  const auto& cards = ListOf(*list).GridItemViewPool().InUse();
  // With fewer than two cards, the comparison of the pictures would mean nothing.
  ASSERT_GT(cards.size(), 1u);
  std::set<Texture*> pictures;
  for (auto& card : cards) {
    const Ref<RawImage> picture = card->object->FindDescendant("Picture")->Get<RawImage>();
    // The pictures arrive some time after the cards, and the checks below need the texture.
    ASSERT_TRUE(Await([&] { return picture->IsEnabled() && picture->GetTexture(); })) << card->CarData()->id;
    pictures.insert(picture->GetTexture().Get());
    // A picture in colour has no material of its own, so having one marks it as gray.
    const bool isGray = bool(picture->GetMaterial());
    EXPECT_EQ(isGray, card->IsLocked()) << card->CarData()->id;
  }
  EXPECT_EQ(pictures.size(), cards.size()) << "two cars have the same picture";
  // If no car were locked, the loop would have seen pictures in colour and nothing else.
  EXPECT_TRUE(std::ranges::any_of(cards, &GarageGridItemView::IsLocked));
}

TEST_F(GarageGrid, ChangesToACarUpdateItsCard) {
  const auto list = OpenGrid();
  Play(.5);
  // Finds the card anew for each call, as the list may give the car another view in between.
  const auto level = [&] { return TextOf(*CardOf(*list, "challenger1970"), "Level"); };
  const std::string levelBefore = level();
  list->object->Get<GarageGridView>(Scope::Descendants)->OpenCar(Car("challenger1970"));
  Play(2);
  // The car changes while its popup covers the list. The list isn't opened again, so the card has
  // to pick up the new level by itself.
  AddCar("challenger1970", {.upgrade = 2000});
  Close(*CarPopup());
  EXPECT_NE(level(), levelBefore);
}

// ---- from the list to a car, and back

TEST_F(GarageGrid, ATapOnACardShowsTheCarInsteadOfTheList) {
  const auto list = OpenGrid();
  WaitUntilOpen();
  const Ref<GarageCarPopup> carPopup = TapOnCard(*list, "challenger1970");
  ASSERT_TRUE(carPopup);
  EXPECT_EQ(carPopup->SelectedCar()->id, "challenger1970");
  // The list isn't closed, only its canvas is switched off, so that it can return at once.
  EXPECT_FALSE(list->Canvas()->IsEnabled()) << "the list is drawn behind the car";
  EXPECT_TRUE(GarageCarPopup::cachedGarageCarPopupSettings);

  carPopup->ClosePopup();
  // Checked before any time passes: the stored settings have to be gone as soon as closing begins,
  // not when the popup has disappeared.
  EXPECT_FALSE(GarageCarPopup::cachedGarageCarPopupSettings) << "the garage would open the car again";
  Play(.5);
  EXPECT_FALSE(carPopup);
  EXPECT_TRUE(list->Canvas()->IsEnabled());
}

TEST_F(GarageGrid, ACarIsTakenToTheRace) {
  const auto list = OpenGrid();
  WaitUntilOpen();
  const Ref<GarageCarPopup> carPopup = TapOnCard(*list, "civic");
  ASSERT_TRUE(carPopup);
  TapOn(*carPopup, "ButtonRace");
  EXPECT_THAT(carsTakenToRace, testing::ElementsAre("civic"));
  // Counts the lists that were closed, so closing it twice would fail too.
  EXPECT_EQ(closedGrids, 1) << "the list stays open behind the race";
}

TEST_F(GarageGrid, TheListDisappearsInTheFrameInWhichTheCarAppears) {
  const auto list = OpenGrid();
  WaitUntilOpen();
  TapOn(*CardOf(*list, "civic")->RectTransform());
  for (int frame = 0; frame < 60; ++frame) {
    Frames();
    // Exactly one of the two has to be visible in each frame. Both at once would overlap, and
    // neither would flash an empty screen.
    ASSERT_NE(list->Canvas()->IsEnabled(), IsCarPopupVisible()) << "frame " << frame;
  }
  // If the tap did nothing, the list would stay visible and the loop above would pass.
  EXPECT_TRUE(CarPopup());
}

// Links to the garage can name a car to open.
TEST_F(GarageGrid, TheTabOpensTheCarPassedToIt) {
  const auto tab = OpenTab();
  tab->ParseHistoryTag(Car("challenger1970"));
  for (int frame = 0; frame < 60; ++frame) {
    Frames();
    // The same rule as for the popup before a race, but the tab has its canvas in its own
    // transform.
    ASSERT_NE(tab->RectTransform()->parts.canvas->IsEnabled(), IsCarPopupVisible()) << "frame " << frame;
  }
  ASSERT_TRUE(CarPopup());
  EXPECT_EQ(CarPopup()->SelectedCar()->id, "challenger1970");
}

TEST_F(GarageGrid, TheListReturnsHoweverSoonACarIsClosed) {
  const auto list = OpenGrid();
  // With 0 frames, the car is closed in the frame in which it was opened, before anything could be
  // shown. The second round uses the same list, so the first must have left it in working order.
  for (const int frames : {0, 1}) {
    list->object->Get<GarageGridView>(Scope::Descendants)->OpenCar(Car("civic"));
    Frames(frames);
    UIPopupManager::CloseAllActivePopupsOfType(UIPopupType::Garage_Car);
    Play(.1);
    EXPECT_TRUE(list->Canvas()->IsEnabled()) << "closed after " << frames << " frames";
  }
}

// ---- tutorials

TEST_F(FirstGarage, TheTutorialFingerLeadsToTheRace) {
  const auto list = OpenGrid();
  Play(1.5);
  constexpr Vector2 besideTheCard{540, 1500};
  // The player has no way around the finger: a tap anywhere but on its target must not open a car.
  Tap(besideTheCard);
  Play(.5);
  EXPECT_FALSE(CarPopup()) << "the player can leave the tutorial";

  TapOn(*CardOf(*list, "civic")->RectTransform());
  Play(1.5);
  ASSERT_TRUE(CarPopup());
  // Searched in the whole scene, because the button is in the finger's popup at this moment and
  // not below the car's popup.
  TapOn(RectOf(*SceneObject::Find("ButtonRace")));
  Play(1.5);
  EXPECT_THAT(carsTakenToRace, testing::ElementsAre("civic"));
}

TEST_F(FirstGarage, TheTutorialFingerFollowsItsTargetWhenTheDeviceRotates) {
  const auto list = OpenGrid();
  Play(1.5);
  // The finger's popup contains the object to which it points.
  const auto isPointedAt = [](SceneObject& target) { return bool(target.Get<UI::Popups::ConversationPopup>(Scope::Ancestors)); };
  for (const Vector2& size : {landscapeScreen, portraitScreen}) {
    ResizeScreen(size);
    Play(1);
    // Looked up again after each rotation, in case the list has replaced the card's view.
    const RectTransform& card = *CardOf(*list, "civic")->RectTransform();
    EXPECT_TRUE(isPointedAt(*card.object));
    // The two corners are opposite each other, so if both are on the screen, the whole card is.
    for (const Vector2& corner : {card.Rect().min, card.Rect().max})
      EXPECT_TRUE((Box{Vector2(0), size}.Contains(card.ToScreen()(corner)))) << "the card is outside the screen";
  }

  TapOn(*CardOf(*list, "civic")->RectTransform());
  Play(1.5);
  // The last size in the loop was portrait, so this is another rotation, now with the finger at
  // the second step of the tutorial.
  ResizeScreen(landscapeScreen);
  Play(1);
  EXPECT_TRUE(isPointedAt(*SceneObject::Find("ButtonRace"))) << "the finger doesn't point at the race button";
}
