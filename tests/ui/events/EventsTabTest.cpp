#include "core/UnbiasedTime.h"
#include "game/data/sheets/cars/car.h"
#include "game/data/sheets/events/Community.h"
#include "game/data/sheets/gameplay/VersusRaces.h"
#include "game/data/sheets/ui/Copy/Popup.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/events/ChallengeOfferData.h"
#include "game/meta/events/CommunityEventInfo.h"
#include "game/meta/events/LiveEventInfo.h"
#include "game/meta/events/SpecialEventInfo.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserGarageData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/ServerCallFiltering.h"
#include "game/race/modes/DMission.h"
#include "tests/ui/events/EventsTab.h"
#include "toolkit/assets/Assets.h"
#include "toolkit/framework/Fader.h"
#include "toolkit/framework/Spinner.h"
#include "toolkit/widgets/StringHelpers.h"
#include "ui/cases/CaseInfoTooltip.h"
#include "ui/events/CarRestrictionsCalendarPopup.h"
#include "ui/events/ChainEventPanel.h"
#include "ui/events/ChainEventPopups.h"
#include "ui/events/ChallengeOffer.h"
#include "ui/events/CommunityEventPanel.h"
#include "ui/events/EventPanel.h"
#include "ui/events/LeaderboardPopup.h"
#include "ui/events/LiveEventProgressBar.h"
#include "ui/events/RacesItems.h"
#include "ui/events/RacesPopup.h"
#include "ui/events/SeriesProgressMarker.h"
#include "ui/garage/GarageCarView.h"
#include "ui/garage/GarageCarViewCarInfo.h"
#include "ui/garage/GarageGridView.h"
#include "ui/missions/SkipPopup.h"

using namespace engine;

namespace {

TEST_F(EventsTab, DailyChallengesComeFirstAndNewEventsAreSelected) {
  std::vector<std::string> ids;
  for (const Card& card : Cards()) ids.push_back(card->LiveEventData()->ID());
  ASSERT_GE(ids.size(), 6u);
  EXPECT_EQ(ids[0], "Daily_Takedown");
  EXPECT_EQ(ids[1], "Daily_Distance");
  EXPECT_EQ(
      std::vector(ids.end() - 4, ids.end()), (std::vector<std::string>{"HeroEscort", "VorlanEasy", "VorlanMedium", "VorlanHard"}));
  EXPECT_EQ(SelectedId(), "HeroEscort");
  Open();
  EXPECT_EQ(SelectedId(), "Daily_Takedown") << "nothing is new any more";
  tab->EventIdToSelectWhenLoaded = "VorlanEasy";
  Open();
  EXPECT_EQ(SelectedId(), "VorlanEasy");

  tab->SetVisible(false, Transition::Instant);
  tab->SetVisible(true, Transition::Instant);
  ASSERT_TRUE(world::Await([&] { return !Cards().empty(); }));
  Press("Daily_Distance");
  EXPECT_EQ(SelectedId(), "Daily_Distance") << "whoever is faster than the tab chooses";
  EXPECT_FALSE(logged.Has("error"));
}

TEST_F(EventsTab, TheSelectionStaysWhenAnotherEventEnds) {
  ASSERT_EQ(SelectedId(), "HeroEscort");
  const Card other = Find("Daily_Takedown");
  PassTime(day);
  ASSERT_TRUE(world::Await([&] { return !other && !SelectedId().empty(); }));
  EXPECT_EQ(SelectedId(), "HeroEscort");
}

TEST_F(EventsTab, ANewCardHasItsNormalSizeAfterTheReveal) {
  EXPECT_EQ(SelectedId(), "HeroEscort");
  EXPECT_EQ(Find("HeroEscort")->rect.LocalScale(), Vector3(1)) << "it was chosen meanwhile";
}

TEST_F(EventsTab, AfterARaceTheScreenStaysBlackUntilTheTabIsComplete) {
  tab->object->Destroy();
  tab = Templates::Make("home/HomeLiveEventsModule", screens->Canvas()->object)->Get<HomeLiveEventsModule>();
  const Ref<Canvas> dark = UI::Fader::Instance()->object->Get<Canvas>();
  tab->SetVisible(true, Transition::Instant);
  tab->ParseHistoryTag({});
  world::Play(.2);
  EXPECT_TRUE(dark->IsEnabled());
  EXPECT_TRUE(tab->DisplayOfferAfterRace) << "what the race has brought";
  ASSERT_TRUE(world::Await([&] { return !dark->IsEnabled(); }));
  EXPECT_TRUE(tab->ActivePanel());
}

TEST_F(EventsTab, ShowsKnownEventsIfTheRefreshFails) {
  const size_t known = Cards().size();
  tab->SetVisible(false, Transition::Instant);
  world::Play(3);
  ServerCallFiltering::MAX_QUERIES = 0;  // blocks all calls
  tab->SetVisible(true, Transition::Instant);
  world::Play(1);
  ASSERT_TRUE(popups->IsPopupOpen(UIPopupType::Message));
  PressInPopup("ConfirmButton");
  world::Play(2);
  EXPECT_EQ(Cards().size(), known);
  EXPECT_TRUE(tab->ActivePanel());
}

TEST_F(EventsTab, AChapterIsLockedUntilThePreviousOneIsCompleted) {
  Press("VorlanMedium");
  EXPECT_EQ(SelectedId(), "VorlanMedium");
  EXPECT_FALSE(Find("VorlanMedium")->object->FindDescendant("RaceButton")->IsActive());
  const Ref<SceneObject> panel = tab->ActivePanel()->object;
  ASSERT_TRUE(panel->FindDescendant("MustCompleteChapterContainer")->IsActive());
  EXPECT_NE(TextOf(panel, "MustCompleteChapterLabel").find(Find("VorlanEasy")->LiveEventData()->GameMode()->NameSplit()),
      std::string::npos);
  Press("VorlanMedium");
  EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen());
  for (int press = 0; press < 3; ++press) Press("Daily_Distance");
  EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen()) << "it asks for a stronger garage";

  Press("VorlanEasy");
  Press("VorlanEasy");
  ASSERT_TRUE(UIPopupManager::IsAnyPopupOpen());
  EXPECT_FALSE(popups->CurrentPopup()->object->FindDescendant("InfoButton")->IsActive()) << "nothing is written about it";
  EXPECT_THAT(Texts(popups->CurrentPopup()->object), testing::Contains("Free Entry"));
  const size_t cards = Cards().size();
  PressInPopup("JoinButton");
  ASSERT_TRUE(world::Await([&] { return !UIPopupManager::IsAnyPopupOpen(); }));
  world::Play(3);
  EXPECT_EQ(Cards().size(), cards);
  EXPECT_EQ(SelectedId(), "VorlanEasy");
  EXPECT_EQ(TextOf(Find("VorlanEasy")->object, "LabelButton"), "Race 1/5");
  EXPECT_THAT(
      Texts(tab->ActivePanel()->object), testing::IsSupersetOf({"Distance", "01", "SIBERIA", "The Docks", "- - -", "9.3mi"}));
  EXPECT_THAT(Texts(tab->ActivePanel()->object), testing::Not(testing::Contains(testing::StartsWith("0 ")))) << "no best yet";
  Press("VorlanEasy");
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::Garage_Car)) << "to the race, in its car";
}

TEST_F(EventsTab, CardAndHeaderShowWhetherACarIsLent) {
  for (const auto& [id, lends] : {std::pair("HeroEscort", true), {"VorlanEasy", true}, {"Daily_Takedown", false}}) {
    tab->SelectEventInCarousel(id);
    world::Play(1);
    for (const Ref<SceneObject> place : {Find(id)->object, tab->ActivePanel()->object}) {
      const Ref<SceneObject> label = place->FindDescendant("CarRestrictionInfoPanel")->FindDescendant("OpenToAllCarsLabel");
      EXPECT_TRUE(label->IsActive()) << id << " " << place->name;
      EXPECT_EQ(label->Get<TextLabel>()->Text(), lends ? "Loan car" : "Open to all cars") << id << " " << place->name;
    }
    const auto above = tab->ActivePanel()->object->FindDescendant("CarRestrictionInfoPanel")->Get<CanvasGroup>();
    EXPECT_EQ(above->Alpha(), 0) << "the name comes first";
    world::Play(2);
    EXPECT_EQ(above->Alpha(), 1);
  }
}

TEST_F(EventsTab, CarRestrictionsAreShown) {
  const Card card = Find("Daily_Takedown");
  for (const auto& [key, value, says] :
      {std::tuple("carTypes", "Muscle", "Muscle"), {"carRarities", "Epic", "Epic"}, {"carNames", "civic", "CIVIC"}}) {
    const Value::Map now{{key, Value::List{value}}}, next{{"carTypes", Value::List{"Classic"}}};
    card->LiveEventData()->ParseServerData(Value::Map{{"currentRound", Value::Map{{"restrictions", Value::List{now, next}}}}});
    card->Init(card->LiveEventData());
    EXPECT_THAT(Texts(card->object), testing::Contains(testing::HasSubstr(says)));
  }
  const auto calendar = UI::Popups::CarRestrictionsCalendarPopup::ShowCarRestrictionCalendar(
      std::dynamic_pointer_cast<ChallengeInfo>(card->LiveEventData()));
  world::Play(1);
  EXPECT_THAT(Texts(calendar->object), testing::IsSupersetOf({"RAMPAGE events", "Ends in", "Round 1", "Custom", "Unlocks in"}));
}

TEST_F(EventsTab, TheRequiredGarageLevelIsShown) {
  const Card card = Find("Daily_Takedown");
  const Shared<LiveEventInfo> event = card->LiveEventData();
  for (const int level : {1, 7}) {
    event->GameMode()->userLevelRequired = level;
    card->Init(event);
    for (const char* part : {"GarageLevelContainer", "GarageLockElement"})
      EXPECT_EQ(card->object->FindDescendant(part)->IsActive(), level > 1) << part;
  }
  EXPECT_EQ(TextOf(card->object, "GarageLevelLabel"), "7");
  tab->SelectEventInCarousel("Daily_Takedown");
  world::Play(1);
  EXPECT_TRUE(tab->ActivePanel()->object->FindDescendant("UpgradeContainer")->IsActive()) << "the way there";
}

TEST_F(EventsTab, AnUnclaimedPrizeComesFirstAndCanBeClaimedOnce) {
  DriveTodaysTakedowns();
  server.PassTime(9 * day);  // the server no longer keeps the result itself
  Open();
  const Card first = Cards().at(0);
  EXPECT_EQ(first->LiveEventData()->ID(), "Daily_Takedown");
  tab->SelectEventInCarousel("Daily_Takedown");
  world::Play(1);
  ASSERT_TRUE(first->object->FindDescendant("ClaimBGButton")->IsActive());
  EXPECT_THAT(Texts(tab->ActivePanel()->object), testing::IsSupersetOf({"Results", "YOU", "5,000", "Claim"}));
  EXPECT_THAT(Texts(first->object), testing::ElementsAre("RAMPAGE", "Takedown", "Open to all cars", "Claim"));
  Press("Daily_Takedown");
  EXPECT_TRUE(world::Await([&] { return Storage::User().CaseData().AreAnyInstantCasesPending(); }));
  Go(UIScreenType::Home);
  Open();
  EXPECT_FALSE(Find("Daily_Takedown")->object->FindDescendant("ClaimBGButton")->IsActive());
}

TEST_F(EventsTab, TheCarouselScrollsToTheSelectedCardWithinItsLimits) {
  Screen::SetDeviceSize(1920, 1080);
  world::Play(1);
  const Ref<ScrollView> list = tab->object->FindDescendant("CarouselScrollRect")->Get<ScrollView>();
  for (const auto& [id, end] : {std::pair("Daily_Takedown", 0.f), {"VorlanHard", 1.f}}) {
    float last = list->NormalizedPosition().x, widest = 0;
    tab->SelectEventInCarousel(id);
    for (int i = 0; i < 60; ++i) {
      world::Frames();
      const float now = list->NormalizedPosition().x;
      widest = std::max(widest, std::abs(now - last));
      last = now;
      EXPECT_GT(now, -.01f) << now;
      EXPECT_LT(now, 1.01f) << now;
    }
    EXPECT_NEAR(last, end, .01f);
    EXPECT_LT(widest, .2f);
  }
}

TEST_F(EventsTab, TheEdgeOfTheScreenCutsACardOff) {
  for (const auto& [width, height] : {std::pair(1280, 720), {1024, 768}, {2340, 1080}, {450, 800}, {1080, 2400}}) {
    Screen::SetDeviceSize(width, height);
    tab->SelectEventInCarousel("Daily_Takedown");
    world::Play(1);
    float seen = 0;  // visible part of the card at the edge, pixels
    for (const Card& card : Cards()) {
      const float left = card->rect.ToScreen()(card->rect.Rect().min).x, right = card->rect.ToScreen()(card->rect.Rect().max).x;
      if (left < float(width) && right > float(width)) seen = float(width) - left;
    }
    EXPECT_GT(seen, .02f * float(width)) << width << " x " << height;
  }
  Press(Cards().at(3)->LiveEventData()->ID());  // the card at the edge
  world::Play(1);
  const RectTransform& pressed = Cards().at(3)->rect;
  EXPECT_LT(pressed.ToScreen()(pressed.Rect().max).x, Screen::Width());
}

TEST_F(EventsTab, TheSelectedCardStaysVisibleWhenTheScreenIsResized) {
  tab->SelectEventInCarousel("VorlanHard");
  for (const auto& [width, height] : {std::pair(1920, 1080), {1080, 1200}, {1080, 1920}}) {
    Screen::SetDeviceSize(width, height);
    world::Play(1);
    const RectTransform& card = Find("VorlanHard")->rect;
    EXPECT_LE(card.ToScreen()(card.Rect().max).x, Screen::Width()) << width << " x " << height;
  }
}

TEST_F(EventsTab, TheProgressLabelStaysVisibleWhileTheBarBounces) {
  for (const char* id : {"HeroEscort", "VorlanEasy"}) {
    tab->SelectEventInCarousel(id);
    world::Play(2);
    const Ref<LiveEventProgressBar> bar =
        tab->ActivePanel()->object->Get<LiveEventProgressBar>(Scope::Descendants, Inactive::Include);
    bar->SetupEventBar(Find(id)->LiveEventData(), LiveEventProgressBar::Style::Complex);
    const RectTransform& label = RectOf(*bar->object->FindDescendant("ProgressLabel"));
    for (int i = 0; i < 20; ++i) {
      EXPECT_LE(label.ToScreen()(label.Rect().max).x, Screen::Width()) << id;
      world::Frames();
    }
  }
}

TEST_F(EventsTab, TheLastPrizeStaysAtTheEndOfTheBarAfterARotation) {
  tab->SelectEventInCarousel("VorlanEasy");
  world::Play(2);
  const Ref<LiveEventProgressBar> bar =
      tab->ActivePanel()->object->Get<LiveEventProgressBar>(Scope::Descendants, Inactive::Include);
  bar->SetupEventBar(Find("VorlanEasy")->LiveEventData(), LiveEventProgressBar::Style::Complex);
  const RectTransform& way = RectOf(*bar->object->FindDescendant("SeriesButtonsContainer"));
  for (bool isUpright : {false, true, false}) {
    Screen::SetDeviceSize(isUpright ? 1080 : 1920, isUpright ? 1920 : 1080);
    world::Frames(3);
    const RectTransform& last = RectOf(*way.object->Children().back());
    EXPECT_NEAR(last.ToScreen()(last.Rect().Center()).x, way.ToScreen()(way.Rect().max).x, 1) << "upright: " << isUpright;
  }
}

TEST_F(EventsTab, ATapOnAPrizeMarkerOpensItsTooltipAndASecondOneClosesIt) {
  tab->SelectEventInCarousel("VorlanEasy");
  world::Play(2);
  const Ref<LiveEventProgressBar> bar =
      tab->ActivePanel()->object->Get<LiveEventProgressBar>(Scope::Descendants, Inactive::Include);
  bar->SetupEventBar(Find("VorlanEasy")->LiveEventData(), LiveEventProgressBar::Style::Complex);
  world::Play(2);
  const auto prizes = bar->object->All<SeriesProgressMarker>(Scope::Descendants);
  ASSERT_GT(prizes.size(), 1u);
  for (auto& [prize, isShown] : {std::pair(0, true), {1, true}, {1, false}, {0, true}}) {
    Tap(prizes[size_t(prize)]->rect.ToScreen()(prizes[size_t(prize)]->rect.Rect().Center()));
    world::Play(.5);
    const auto bubble = SceneObject::FindInScenes<UI::CaseInfoTooltip>();
    EXPECT_EQ(bubble && bubble->object->IsActive(), isShown) << prize;
  }
}

TEST_F(EventsTab, AnEventOnlyCountsForItsOwnMissions) {
  Shared<MissionData>& begun = Storage::User().ProgressData().currentMission;
  tab->SelectEventInCarousel("Daily_Takedown");
  world::Play(1);
  const auto driveAfter = [&](const char* mission) {
    begun = MakeShared<MissionData>(0, DMission::GetMission(mission), 1, 0.f);
    Press("Daily_Takedown");
    EXPECT_TRUE(UIPopupManager::IsAnyPopupOpen());
    UIPopupManager::CloseAllActivePopups();
    world::Play(1);
  };
  driveAfter("Campaign_Chapter01_Mission_01");
  EXPECT_FALSE(begun) << "its story would be told before the race";
  driveAfter("ChallengeMission_29");
  EXPECT_FALSE(begun) << "it asks for distance";
  driveAfter("ChallengeMission_48");
  EXPECT_TRUE(begun);
}

TEST_F(EventsTab, APressedCardIgnoresFurtherPressesForAMoment) {
  const Card card = Find("Daily_Takedown");
  const Ref<KovraButton> button = card->object->FindDescendant("Button")->Get<KovraButton>();
  for (int press = 0; press < 2; ++press) {
    button->onClick();
    world::Frames(2);
    EXPECT_TRUE(button->IsInteractable());
  }
  EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen()) << "the second one came too soon";
  world::Play(1);
  button->onClick();
  EXPECT_TRUE(UIPopupManager::IsAnyPopupOpen());
}

TEST_F(EventsTab, APanelThatIsStillFadingInFadesOutWithoutAFlash) {
  Press("Daily_Takedown");
  tab->SelectEventInCarousel("HeroEscort");
  const Ref<CanvasGroup> coming = tab->object->FindDescendant("SpecialEventPanel")->Get<CanvasGroup>();
  ASSERT_TRUE(world::Await([&] { return coming->Alpha() > .2f; }));
  const float before = coming->Alpha();
  tab->SelectEventInCarousel("VorlanEasy");
  for (int frame = 0; frame < 30; ++frame) {
    EXPECT_LE(coming->Alpha(), before);
    world::Frames();
  }
}

TEST_F(EventsTab, AHeroEventShowsTheBonusOfItsCar) {
  ASSERT_EQ(SelectedId(), "HeroEscort");
  const Ref<SceneObject> panel = tab->object->FindDescendant("SpecialEventPanel");
  EXPECT_EQ(TextOf(panel, "BonusText"), "Upgrade all cars power up to");
  EXPECT_EQ(TextOf(panel, "GlobalBonusMaxLabelTop"), "7<sup><size=85%>.5%</size></sup>");
}

TEST_F(EventsTab, ASeriesUsesItsLoanCarEvenIfThePlayerOwnsOne) {
  const auto series = Storage::User().ProgressData().GetSpecialEventInfo(Find("HeroEscort")->LiveEventData()->GameMode());
  int answers = 0;
  const delegateLoaded answered(this, [&](Row<DServerCall>, int) { ++answers; });
  series->SetupSpecialEventCar(answered);
  ASSERT_TRUE(world::Await([&] { return answers == 1; }));
  AnswerTo(
      Data_Common::ServerCalls().carAdd(), {nullptr, "escort", "Car=escort", Value::Map{{"escort", Value::List{"none"}}}, 697, 1});
  Storage::User().GarageData().GetMyCarsDetails({.forceRefreshAll = true}, answered);
  ASSERT_TRUE(world::Await([&] { return answers == 2; }));
  const auto bought = Storage::User().GarageData().GetTypeOfCarFromGarage(series->Car()->DCar(), LoanedCars::Exclude);
  ASSERT_TRUE(bought && bought != series->Car());

  series->GameMode()->ShowCarSelectAndStartRace(series->CurrentRace());
  const auto garage = popups->CurrentPopup()->object->Get<GarageCarView>(Scope::Descendants);
  ASSERT_TRUE(garage);
  EXPECT_EQ(garage->SelectedUserCarData(), series->Car()) << "it is what gets upgrades and repairs there";

  UIPopupManager::CloseAllActivePopups();
  world::Play(1);
  const Row<DRace> other = Data_Gameplay::VersusRaces().Item(0);
  other->gameMode->ShowCarSelectAndStartRace(other);
  popups->CurrentPopup()->object->Get<GarageGridView>(Scope::Descendants)->OpenCar(bought->DCar());
  world::Play(2);
  EXPECT_TRUE(popups->CurrentPopup()->object->Get<GarageCarViewCarInfo>(Scope::Descendants)->CanRaceCar())
      << "that is why one buys it";
}

TEST_F(EventsTab, ASeriesLendsItsCarAndOpensItsRaces) {
  ASSERT_EQ(SelectedId(), "HeroEscort");
  const auto series = Storage::User().ProgressData().GetSpecialEventInfo(Find("HeroEscort")->LiveEventData()->GameMode());
  Press("HeroEscort");
  EXPECT_TRUE(world::Await([&] { return bool(series->Car()); }));
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::CarReveal; }));
  Go(UIScreenType::Home);
  Open();
  tab->SelectEventInCarousel("HeroEscort");
  world::Play(1);
  Press("HeroEscort");
  ASSERT_TRUE(popups->IsPopupOpen(UIPopupType::Races));
  const Ref<UIPopupBase> list = popups->CurrentPopup();
  world::Play(3);
  const auto press = [&](size_t i) {
    list->object->All<RacesLevelItem>(Scope::Descendants).at(i)->object->FindDescendant("Button")->Get<KovraButton>()->onClick();
    world::Play(1);
    return popups->CurrentPopup() != list;
  };
  EXPECT_FALSE(press(1)) << "the first one isn't won yet";
  EXPECT_TRUE(press(0));
  EXPECT_EQ(Storage::User().ProgressData().currentRace, series->CurrentRace());
}

TEST_F(EventsTab, ASkippedRaceOfASeriesOpensTheNext) {
  const Row<DSpecialEvent> series = dynamic_cast<DSpecialEvent*>(Find("HeroEscort")->LiveEventData()->GameMode().Get());
  const auto info = series->GetSpecialEventInfo();
  bool isLent = false;
  info->SetupSpecialEventCar(delegateLoaded(this, [&](Row<DServerCall>, int) { isLent = true; }));
  ASSERT_TRUE(world::Await([&] { return isLent; }));
  const Row<DRace> first = info->CurrentRace();
  first->canSkip = true;
  const auto list = UI::Popups::RacesPopup::ShowRacesPopup(series, {});
  world::Play(3);
  const auto isSecondOpen = [&] {
    return !list->object->All<RacesLevelItem>(Scope::Descendants).at(1)->object->FindDescendant("LockIcon")->IsActive();
  };
  EXPECT_FALSE(isSecondOpen());
  const auto skip = [&](size_t i) {
    return list->object->All<RacesLevelTab>(Scope::Descendants).at(i)->object->FindDescendant("SkipButton");
  };
  EXPECT_FALSE(skip(1)->IsActive());
  skip(0)->Get<KovraButton>()->onClick();
  world::Play(1);
  const auto question = popups->GetPopupInstance<UI::Popups::SkipPopup>(UIPopupType::Skip);
  ASSERT_TRUE(question);
  question->OnPressSkipRace();
  EXPECT_TRUE(world::Await([&] { return info->CurrentRace() != first && isSecondOpen(); }));
}

TEST_F(EventsTab, CardsAndPanelsDescribeTheirEvents) {
  using testing::ElementsAre, testing::IsSupersetOf, testing::_;
  const struct {
    const char* id;
    testing::Matcher<std::vector<std::string>> card, panel;
  } events[] = {{"Daily_Takedown", ElementsAre("RAMPAGE", "Takedown", "Open to all cars", "Race", _),
                    IsSupersetOf({"RAMPAGE", "Takedown", "Group 1", "Daily limit", "Leaderboard", "Points", "01", "04"})},
      {"Daily_Distance", ElementsAre("ENDURANCE", "Distance", "Open to all cars", "2"),
          IsSupersetOf({"Locked", "Garage Power 2 Required", "Upgrade your cars"})},
      {"Daily_Distance_Siberia", IsSupersetOf({"ICE RUSH", "Distance", "2"}),
          IsSupersetOf({"ICE RUSH", "Garage Power 2 Required", "Upgrade your cars"})},
      {"HeroEscort", ElementsAre("Hero Event", "Win the car", "Loan car", "Race", _),
          ElementsAre("Hero", "Win the car", _, "Loan car", "Master all 56 races and win", "The ESCORT RS1600",
              "Upgrade all cars power up to", "7<sup><size=85%>.5%</size></sup>", "0/56")},
      {"VorlanEasy", ElementsAre("Vorlan Survival", "WHITE CLOUD - Easy", "Loan car", "Free Entry", _),
          ElementsAre("Vorlan Survival", "WHITE CLOUD - Easy", _, "Loan car", "<color=#ffda00>Win</color>", _)},
      {"VorlanMedium", ElementsAre("Vorlan Survival", "WHITE CLOUD - Medium", "Loan car", _),
          IsSupersetOf({"COMPLETE Vorlan Survival - Easy TO UNLOCK THIS EVENT"})}};
  for (auto& [id, card, panel] : events) {
    tab->SelectEventInCarousel(id);
    world::Play(1);
    EXPECT_THAT(Texts(Find(id)->object), card);
    EXPECT_THAT(Texts(tab->ActivePanel()->object), panel);
  }
}

TEST_F(EventsTab, AWonCarKeepsItsUpgrades) {
  const auto series = Storage::User().ProgressData().GetSpecialEventInfo(Find("HeroEscort")->LiveEventData()->GameMode());
  bool isLent = false;
  series->SetupSpecialEventCar(delegateLoaded(this, [&](Row<DServerCall>, int) { isLent = true; }));
  ASSERT_TRUE(world::Await([&] { return isLent; }));
  const auto car = series->Car();
  car->ParseServerCarData(Value::Map{{"name", car->CarID()}, {"upgrade", 10000}});
  Storage::User().GarageData().MigrateSpecialCarToGarage(car->GUID());
  const auto popup = UIPopupManager::Open(UIPopupType::SpecialEvent_Complete, SeriesResult{series, true});
  EXPECT_EQ(TextOf(popup->object, "Value"), std::to_string(car->CurrentPerformanceIndex()));
  EXPECT_THAT(Texts(popup->object), testing::IsSupersetOf({"yours", "ESCORT RS1600", "Continue", "Customize"}));
}

TEST_F(EventsTab, AChallengeShowsWhenTheDailyCashLimitIsReached) {
  Press("Daily_Takedown");
  const auto challenge = std::dynamic_pointer_cast<ChallengeInfo>(Find("Daily_Takedown")->LiveEventData());
  const Ref<LiveEventProgressBar> bar = tab->ActivePanel()->object->Get<LiveEventProgressBar>(Scope::Descendants);
  ASSERT_TRUE(bar);
  const Ref<TextLabel> label = bar->object->Get<TextLabel>(Scope::Descendants);
  for (const int earned : {300, 500}) {
    challenge->ParseCashCap(Value::Map{{"cashCap", Value::Map{{"max", 500}, {"earned", earned}}}});
    bar->SetupEventBar(challenge, LiveEventProgressBar::Style::Simple);
    EXPECT_EQ(label->Text(), "0/500");  // from the first frame on
    world::Play(2);
    EXPECT_EQ(label->Text(), earned < 500 ? "300/500" : UICopy::Popup_Challenges_Limit_Reached()->copy());
  }
}

TEST_F(EventsTab, AnOfferThatOpensByItselfNeedsAConfirmation) {
  const auto challenge = OfferCards();
  for (const bool cameByItself : {false, true}) {
    const auto offer = UI::Popups::ChallengeOfferPopup::ShowChallengeOffer(challenge, {}, cameByItself);
    ASSERT_TRUE(offer);
    world::Play(1);
    offer->OnPurchaseClick();
    EXPECT_EQ(popups->IsPopupOpen(UIPopupType::Store_UpgradePurchase), cameByItself);
    const auto isAsked = [] { return !Data_Common::ServerCalls().profileClaimSpecialOffer()->CanStartCall(); };
    EXPECT_NE(isAsked(), cameByItself);
    if (cameByItself) {
      world::Play(1);
      UIPopupManager::HandleBackButton();
      for (int frame = 0; frame < 60; ++frame) {
        world::Frames();
        ASSERT_FALSE(isAsked()) << "the player doesn't want it";
      }
    } else EXPECT_TRUE(world::Await([&] { return !isAsked(); }));
    UIPopupManager::CloseAllActivePopups();
    world::Play(1);
  }
}

TEST_F(EventsTab, OfferedCardsCanBeBoughtForGold) {
  DriveTodaysTakedowns();
  Open();
  UserData& user = Storage::User();
  AwaitAnswer([&](auto answer) { user.InventoryData().ChangeCurrencyAmount(eCurrencyType::Gold, 1000, answer); });
  const auto challenge = std::dynamic_pointer_cast<ChallengeInfo>(Find("Daily_Takedown")->LiveEventData());
  const auto offer = UI::Popups::ChallengeOfferPopup::ShowChallengeOffer(challenge, {}, false);
  ASSERT_TRUE(offer);
  const int gold = user.Gold(), price = challenge->Offer()->Cost();
  world::Play(1);
  EXPECT_EQ(offer->object->FindDescendant("PurchaseButton")->Get<TextLabel>(Scope::Descendants)->Text(), std::to_string(price));
  offer->OnPurchaseClick();
  EXPECT_TRUE(world::Await([] { return UIScreenManager::CurrentScreen() == UIScreenType::Rewards; }));
  EXPECT_EQ(user.Gold(), gold - price);
}

TEST_F(EventsTab, WithoutEnoughGoldAnOfferCanBeDeclined) {
  DriveTodaysTakedowns();
  Open();
  UserData& user = Storage::User();
  user.InventoryData().ChangeCurrencyAmount(eCurrencyType::Gold, -user.Gold(), {});
  ASSERT_TRUE(world::Await([&] { return !user.Gold(); }));
  const auto challenge = std::dynamic_pointer_cast<ChallengeInfo>(Find("Daily_Takedown")->LiveEventData());
  const auto offer = UI::Popups::ChallengeOfferPopup::ShowChallengeOffer(challenge, {}, false);
  ASSERT_TRUE(offer);
  world::Play(1);
  offer->OnPurchaseClick();
  ASSERT_TRUE(world::Await([&] { return popups->IsPopupOpen(UIPopupType::Message); }));
  world::Play(1);
  PressInPopup("CancelButton");
  world::Play(1);
  EXPECT_EQ(popups->CurrentPopup(), offer) << "there is no error to tell of";
}

TEST_F(EventsTab, AnOfferWaitsUntilTheCarSelectionIsClosed) {
  OfferCards();
  tab->DisplayOfferAfterRace = true;
  Press("Daily_Takedown");
  Find("Daily_Takedown")->object->FindDescendant("RaceButton")->Get<KovraButton>()->onClick();
  world::Play(3);
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::Garage_CarsGrid));
  EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::ChallengeOffer));
  UIPopupManager::CloseAllActivePopups();
  world::Play(1);
  ASSERT_TRUE(popups->IsPopupOpen(UIPopupType::ChallengeOffer));
  PressInPopup("CloseButton");
  world::Play(2);
  const Ref<SceneObject> button = tab->ActivePanel()->object->FindDescendant("ChallengeOfferButton");
  EXPECT_TRUE(button->IsActive()) << "whoever closes it finds it there";
  button->Get<KovraButton>()->onClick();
  world::Play(1);
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::ChallengeOffer));
  UIPopupManager::CloseAllActivePopups();
  tab->DisplayOfferAfterRace = true;  // after the next race
  tab->SelectEventInCarousel("Daily_Takedown");
  world::Play(3);
  EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::ChallengeOffer)) << "it has come by itself once";
}

TEST_F(EventsTab, AnOfferThatExpiresMeanwhileDoesNotOpen) {
  const auto challenge = OfferCards();
  tab->DisplayOfferAfterRace = true;
  Press("Daily_Takedown");
  Find("Daily_Takedown")->object->FindDescendant("RaceButton")->Get<KovraButton>()->onClick();
  world::Play(3);
  challenge->ParseServerData(Value::Map{{"currentRound", Value::Map{}}});
  UIPopupManager::CloseAllActivePopups();
  logged.lines.clear();
  world::Play(1);
  EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::ChallengeOffer));
  EXPECT_THAT(logged.lines, testing::IsEmpty());
}

TEST_F(EventsTab, AnOfferDoesNotOpenOnAnotherTab) {
  OfferCards();
  tab->DisplayOfferAfterRace = true;
  Press("Daily_Takedown");
  world::Play(.4);
  tab->OnScreenSlidingStarts(false);
  world::Play(3);
  EXPECT_FALSE(popups->IsPopupOpen(UIPopupType::ChallengeOffer));
}

TEST_F(EventsTab, ASeriesUnloadsThePicturesOfItsRaces) {
  const auto inUse = [&] {
    logged.lines.clear();
    Assets::OutputLog();
    return logged.lines;
  };
  const std::vector<std::string> before = inUse();
  const Row<DSpecialEvent> series = dynamic_cast<DSpecialEvent*>(Find("HeroEscort")->LiveEventData()->GameMode().Get());
  const int64_t now = (Clock::UtcTicks() - Clock::UnixEpoch) / Clock::TicksPerSecond;
  for (const bool haveTheirOwn : {true, false}) {
    if (!haveTheirOwn)
      series->GetSpecialEventInfo()->ParseServerData(
          Value::Map{{"startDate", now - day}, {"endDate", now + 300 * day}, {"raceImages", Value::Map{}}});
    const auto popup = UI::Popups::RacesPopup::ShowRacesPopup(series, {});
    ASSERT_TRUE(popup);
    world::Play(1);
    EXPECT_TRUE(popup->object->Get<RacesLevelItem>(Scope::Descendants));
    EXPECT_GT(inUse().size(), before.size());
    popup->ClosePopup();
    world::Play(1);
    EXPECT_EQ(inUse(), before);
  }
}

TEST_F(EventsTab, TheReturnKeyStartsTheNextRaceOfASeries) {
  const Row<DSpecialEvent> series = dynamic_cast<DSpecialEvent*>(Find("HeroEscort")->LiveEventData()->GameMode().Get());
  const Row<DLadderRound> round = series->rounds[0];
  const int64_t now = (Clock::UtcTicks() - Clock::UnixEpoch) / Clock::TicksPerSecond;
  for (const int done : {0, 1}) {
    series->GetSpecialEventInfo()->ParseServerData(Value::Map{{"startDate", now - day}, {"endDate", now + 300 * day},
        {"progress", Value::Map{{round->id, Value::Map{{"userProgress", done}}}}}});
    const auto popup = UI::Popups::RacesPopup::ShowRacesPopup(series, {});
    world::Play(3);
    std::vector<bool> isPressed;
    for (auto& race : popup->object->All<RacesLevelItem>(Scope::Descendants))
      isPressed.push_back(
          race->object->FindDescendant("Button")->Get<KovraButton>()->ReturnKey() == KovraButton::ReturnKeyUse::Presses);
    EXPECT_EQ(std::ranges::count(isPressed, true), 1);
    EXPECT_TRUE(isPressed.at(size_t(done)));
    popup->ClosePopup();
    world::Play(1);
  }
}

TEST_F(EventsTab, TheRacesOfASeriesDoNotOverlapAfterARotation) {
  const Row<DSpecialEvent> series = dynamic_cast<DSpecialEvent*>(Find("HeroEscort")->LiveEventData()->GameMode().Get());
  const auto popup = UI::Popups::RacesPopup::ShowRacesPopup(series, {});
  world::Play(3);
  for (const bool isUpright : {false, true}) {
    Screen::SetDeviceSize(isUpright ? 1080 : 1920, isUpright ? 1920 : 1080);
    world::Play(1);
    std::set<std::pair<float, float>> places;
    const auto races = popup->object->All<RacesLevelItem>(Scope::Descendants);
    for (auto& race : races) places.emplace(race->rect.AnchoredPosition().x, race->rect.AnchoredPosition().y);
    EXPECT_GT(races.size(), 1u);
    EXPECT_EQ(places.size(), races.size());
    Box last;  // chapters don't overlap either, except in landscape
    for (auto& chapter : popup->object->All<RacesChapterItem>(Scope::Descendants)) {
      const Box box{chapter->rect.ToScreen()(chapter->rect.Rect().min), chapter->rect.ToScreen()(chapter->rect.Rect().max)};
      const Vector2 common = box.Intersection(last).Size();
      last = box;
      EXPECT_TRUE(!isUpright || common.x <= 0 || common.y <= 0) << common.x << " x " << common.y;
    }
  }
}

TEST_F(EventsTab, TheLineOfACompletedChapterIsFilled) {
  const Row<DSpecialEvent> series = dynamic_cast<DSpecialEvent*>(Find("HeroEscort")->LiveEventData()->GameMode().Get());
  const Row<DLadderRound> round = series->rounds[0];
  const int64_t now = (Clock::UtcTicks() - Clock::UnixEpoch) / Clock::TicksPerSecond;
  series->GetSpecialEventInfo()->ParseServerData(Value::Map{{"startDate", now - 2 * day}, {"endDate", now + 300 * day},
      {"progress", Value::Map{{round->id, Value::Map{{"userProgress", round->races.size()}}}}}});
  const auto popup = UI::Popups::RacesPopup::ShowRacesPopup(series, {});
  for (const bool isUpright : {false, true}) {
    Screen::SetDeviceSize(isUpright ? 1080 : 1920, isUpright ? 1920 : 1080);
    world::Play(3);
    const RectTransform& line = RectOf(*popup->object->Get<RacesChapterItem>(Scope::Descendants)->object->FindDescendant("Line"));
    EXPECT_GE(RectOf(*line.object->FindDescendant("LineCompletion")).Size()[isUpright], line.Size()[isUpright]);
  }
}

TEST_F(EventsTab, TheLastChapterOfASeriesRewardsItsCarTheOthersACase) {
  const Row<DSpecialEvent> series = dynamic_cast<DSpecialEvent*>(Find("HeroEscort")->LiveEventData()->GameMode().Get());
  const int64_t now = (Clock::UtcTicks() - Clock::UnixEpoch) / Clock::TicksPerSecond;
  for (const size_t done : {size_t(0), series->rounds.size() - 1}) {
    Value::Map progress;
    for (size_t i = 0; i < done; ++i)
      progress[series->rounds[i]->id] = Value::Map{{"userProgress", series->rounds[i]->races.size()}};
    series->GetSpecialEventInfo()->ParseServerData(
        Value::Map{{"startDate", now - 100 * day}, {"endDate", now + 300 * day}, {"progress", progress}});
    const auto popup = UI::Popups::RacesPopup::ShowRacesPopup(series, {});
    const auto prizes = popup->object->All<RacesRewardItem>(Scope::Descendants);
    ASSERT_EQ(prizes.size(), 1u) << done;
    const Ref<RawImage> picture = prizes[0]->object->Child("Image")->Get<RawImage>();
    EXPECT_TRUE(world::Await([&] { return bool(picture->GetTexture()); }));
    EXPECT_EQ(picture->GetTexture()->name.starts_with("case/"), done == 0) << picture->GetTexture()->name;
    popup->ClosePopup();
    world::Play(1);
  }
}

TEST_F(EventsTab, TheEndOfASeriesShowsTheCarOnlyAfterAWin) {
  const auto series = std::dynamic_pointer_cast<SpecialEventInfo>(Find("HeroEscort")->LiveEventData());
  for (const bool isWon : {true, false}) {
    const auto popup = UIPopupManager::Open(UIPopupType::SpecialEvent_Complete, SeriesResult{series, isWon}, {});
    world::Play(1);
    for (const auto& [part, isWinners] : {std::pair("CarDetails", true), {"CustomizeButton", true}, {"OkButton", false}})
      EXPECT_EQ(popup->object->FindDescendant(part)->IsActive(), isWinners == isWon) << part;
    popup->ClosePopup();
    world::Play(1);
  }
}

TEST_F(EventsTab, AnUpcomingChapterShowsItsCountdown) {
  const Row<DSpecialEvent> series = dynamic_cast<DSpecialEvent*>(Find("HeroEscort")->LiveEventData()->GameMode().Get());
  const int64_t now = (UnbiasedTime::Now() - Clock::UnixEpoch) / Clock::TicksPerSecond;
  for (const int days : {5, 1}) {  // length of a chapter
    series->GetSpecialEventInfo()->ParseServerData(
        Value::Map{{"startDate", now - 3 * day}, {"endDate", now + 300 * day}, {"roundLength", days * day}});
    const auto popup = UI::Popups::RacesPopup::ShowRacesPopup(series, {});
    world::Play(1);
    const Ref<SceneObject> second = popup->object->All<RacesChapterItem>(Scope::Descendants).at(1)->object;
    EXPECT_TRUE(second->FindDescendant("LockIcon")->IsActive());
    EXPECT_EQ(second->FindDescendant("Timer")->IsActive(), days == 5);
    if (days == 5) {
      EXPECT_THAT(TextOf(second, "TimerLabel"), testing::HasSubstr("D"));
    }
    popup->ClosePopup();
    world::Play(1);
  }
}

TEST_F(EventsTab, TheEndOfAChainEventTellsWhetherAllPrizesAreWon) {
  const auto chain = std::dynamic_pointer_cast<ChainEventInfo>(Find("VorlanEasy")->LiveEventData());
  const std::string race = chain->Progress().at(0)->Race()->id;
  for (const auto& [best, told] : {std::pair(3999, "you survived 2.5"), {4000, "the furthest anyone has taken my truck"}}) {
    chain->ParseServerData(Value::Map{{"overallScoreBest", best}, {"progress", Value::Map{{race, Value::Map{{"best", best}}}}},
        {"prizes", Value::List{Value::Map{{"scoreRequired", 4000}}}}});
    const auto popup = UI::Popups::ChainEventCompletePopup::ShowChainEventCompletePopup(chain, {});
    EXPECT_THAT(TextOf(popup->object, "MessageLabel"), testing::HasSubstr(told));
    EXPECT_EQ(TextOf(popup->object, "HeadlineLabelTop") + " " + TextOf(popup->object, "HeadlineLabelBot"), "Chapter Reward");
    world::Play(1);
    popup->ClosePopup();
    world::Play(1);
  }
}

TEST_F(EventsTab, AChainRaceKeepsTheBestDistance) {
  const auto chain = std::dynamic_pointer_cast<ChainEventInfo>(Find("VorlanEasy")->LiveEventData());
  ChainEventProgressData race(chain->Progress()[0]->Race(), Value::Map{{"previous", 4200}, {"current", 3100}, {"best", 4200}});
  race.CheckState(false);
  const auto row = Create<ChainRaceEntry>("events/chain-race");
  row->Setup(1, race);
  EXPECT_TRUE(TextOf(row->object, "RaceScoreLabel").starts_with("2.61 ")) << "miles";
}

// After a rampage that brings the second level, the player returns to this tab, not to the race tab, which announces the event.
TEST_F(EventsTab, TheEnduranceEventIsIntroducedWhenItIsFirstSelected) {
  UserTutorialData& lessons = Storage::User().TutorialData();
  lessons.SetTutorialProgress(Tutorial::DailyDistance, 0, {.forceIfLess = true});
  const auto isTold = [&] {
    Press("Daily_Takedown");
    Press("Daily_Distance");
    EXPECT_EQ(lessons.HasTutorialStarted(Tutorial::DailyDistance), popups->IsPopupOpen(UIPopupType::Conversation));
    return popups->IsPopupOpen(UIPopupType::Conversation);
  };
  EXPECT_FALSE(isTold()) << "it isn't open yet";
  const Row<DServerCall> call = Data_Common::ServerCalls().profileUpdateInventory();
  AnswerTo(call, {Value::Map{{"c_Level", 1}}});
  Storage::User().InventoryData().ParseInventoryItemsChanged(call, ErrorCode::SUCCESS);
  lessons.SetTutorialProgress(Tutorial::EndlessTakedown, 1, {.forceIfLess = true});
  EXPECT_FALSE(isTold()) << "another lesson goes first";
  lessons.SetTutorialComplete(Tutorial::EndlessTakedown);
  EXPECT_TRUE(isTold());
}

TEST_F(EventsTab, EventNamesAdaptTheirSizeToTheOrientation) {
  const auto size = [&](const char* panel) {
    return tab->object->FindDescendant(panel)->FindDescendant("EventHeader/Headline/Name/NameLabel")->Get<TextLabel>()->FontSize();
  };
  Press("Daily_Takedown");
  const float upright = size("ChallengeEventPanel");
  Screen::SetDeviceSize(1920, 1080);
  world::Play(1);
  const float wide = size("ChallengeEventPanel");
  EXPECT_LT(wide, upright);
  Press("Daily_Distance");
  EXPECT_EQ(size("ChallengeEventPanel"), wide);
  const Value::Map onlyMuscle{{"carTypes", Value::List{"Muscle"}}};
  Find("VorlanEasy")->LiveEventData()->ParseServerData(Value::Map{{"restrictions", Value::List{onlyMuscle}}});
  Press("VorlanEasy");
  EXPECT_FLOAT_EQ(size("ChainEventPanel"), wide * .7f) << "a long name makes room for what it asks for";
  Screen::SetDeviceSize(1080, 1920);
  world::Play(1);
  EXPECT_FLOAT_EQ(size("ChainEventPanel"), upright * .7f);
}

TEST_F(EventsTab, ACardShowsTheServersPicture) {
  const Card card = Find("HeroEscort");
  const Ref<RawImage> picture = card->object->FindDescendant("ThumbBackground")->Get<RawImage>();
  const Ref<Texture> own = picture->GetTexture();
  const int64_t now = Clock::UtcTicks() / Clock::TicksPerSecond - Clock::UnixEpoch / Clock::TicksPerSecond;
  card->LiveEventData()->ParseServerData(Value::Map{
      {"startDate", now - day}, {"endDate", now + 300 * day}, {"eventImage", server.Address() + "../pictures/looks.jpg"}});
  card->Init(card->LiveEventData());
  EXPECT_TRUE(world::Await([&] { return picture->GetTexture() && picture->GetTexture() != own; }));
  EXPECT_EQ(picture->GetTexture()->Width(), 800);
}

TEST_F(EventsTab, CommunityProgressIsShownOnTheCardUntilItIsSelected) {
  const Card card = Find("Daily_Takedown");
  const auto goal = MakeShared<CommunityEventInfo>(Data_Events::Community().TakedownIntro());
  const int64_t now = (Clock::UtcTicks() - Clock::UnixEpoch) / Clock::TicksPerSecond;
  goal->ParseServerData(Value::Map{{"startDate", now - day}, {"endDate", now + 300 * day}});
  card->Init(goal);
  const auto hasBar = [&] { return card->object->FindDescendant("EventProgressBar")->IsActive(); };
  EXPECT_TRUE(hasBar());
  card->OnSelected(true);
  EXPECT_FALSE(hasBar());
  card->OnSelected(false);
  EXPECT_TRUE(hasBar());
}

TEST_F(EventsTab, RefreshingCommunityEventsDoesNotBlockTheInput) {
  Storage::User().ProgressData().RefreshCommunityEvents({});
  world::Frames(1);
  EXPECT_FALSE(UI::Spinner::IsVisible()) << "it takes all touches";
}

TEST_F(EventsTab, TheCloseButtonClosesEachPopup) {
  const auto challenge = OfferCards();
  const Row<DSpecialEvent> series = dynamic_cast<DSpecialEvent*>(Find("HeroEscort")->LiveEventData()->GameMode().Get());
  const auto chain = std::dynamic_pointer_cast<ChainEventInfo>(Find("VorlanEasy")->LiveEventData());
  const std::function<Ref<UIPopupBase>()> all[] = {
      [&] { return UI::Popups::CarRestrictionsCalendarPopup::ShowCarRestrictionCalendar(challenge); },
      [&] { return UI::Popups::ChainEventEntryPopup::ShowChainEventEntryPopup(chain, {}); },
      [&] { return UI::Popups::ChallengeOfferPopup::ShowChallengeOffer(challenge, {}, false); },
      [&] { return UI::Popups::RacesPopup::ShowRacesPopup(series, {}); },
      [&] { return UI::Popups::LeaderboardPopup::ShowLeaderboardPopup({}, challenge->GameMode(), challenge); }};
  for (auto& open : all) {
    const Ref<UIPopupBase> popup = open();
    ASSERT_TRUE(popup);
    const std::string name = popup->object->name;
    world::Play(1);
    PressInPopup("CloseButton");
    world::Play(1);
    EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen()) << name;
    UIPopupManager::CloseAllActivePopups();
    world::Play(1);
  }
}

TEST_F(EventsTab, JoiningWorksDuringARefresh) {
  tab->SelectEventInCarousel("VorlanEasy");
  world::Play(1);
  tab->RefreshEventsData();  // as when the tab has just opened
  Press("VorlanEasy");
  ASSERT_TRUE(popups->IsPopupOpen(UIPopupType::ChainEventEntry));
  PressInPopup("JoinButton");
  EXPECT_TRUE(world::Await(
      [&] {
        for (const Card& card : Cards())
          if (card->LiveEventData()->ID() == "VorlanEasy" && card->LiveEventData()->HasEnteredEvent()) return true;
        return false;
      },
      5));
}

TEST_F(EventsTab, CommunityContributionsAreShownOneByOneAndAddedUp) {
  server.PassTime(8 * day);
  Open();
  const auto goal = std::dynamic_pointer_cast<CommunityEventInfo>(Find("TakedownIntro")->LiveEventData());
  const auto gives = [](const char* name, int takedowns) {
    return Value::Map{{"userDisplayName", name}, {"country", "US"}, {"contribution", takedowns}, {"time", 0}};
  };
  const int64_t now = (Clock::UtcTicks() - Clock::UnixEpoch) / Clock::TicksPerSecond;
  goal->ParseServerData(Value::Map{{"startDate", now - day}, {"endDate", now + 300 * day}, {"startTotal", 1000},
      // Small numbers are counted up, large ones are added at once.
      {"currentTotal", 1500}, {"results", Value::List{gives("Ada", 250), gives("Bo", 5)}}});
  Press("TakedownIntro");
  const Ref<SceneObject> panel = tab->ActivePanel()->object;
  const auto told = [&] { return panel->All<CommunityLeaderboardEntry>(Scope::Descendants); };
  ASSERT_TRUE(world::Await([&] { return told().size() == 1; }));
  world::Play(1);
  int total = goal->StartTotal();
  for (const size_t i : {0, 1}) {
    const CommunityContributor& one = goal->Contributors()[i];
    const std::string added = "+" + StringHelpers::FormatValueCommas(one.CommunityContribution);
    ASSERT_TRUE(world::Await([&] { return told().size() == i + 1; }));
    total += int(one.CommunityContribution);
    EXPECT_EQ(TextOf(panel, "JustAddedScoreLabel"), added);
    EXPECT_THAT(
        Texts(told().at(i)->object), testing::ElementsAre(testing::StartsWith(one.UserDisplayName + " | "), "Just now", added));
    if (i) {
      EXPECT_THAT(Texts(told().at(0)->object), testing::Contains(testing::HasSubstr("seconds ago")));
    }
    world::Play(1.4);
    EXPECT_EQ(TextOf(panel, "CurrentScoreLabel"), StringHelpers::FormatValueCommas(total));
  }

  Press("Daily_Takedown");
  goal->ParseServerData(Value::Map{{"startTotal", 90000}, {"currentTotal", 90100}});  // hours later
  Press("TakedownIntro");
  EXPECT_EQ(TextOf(panel, "CurrentScoreLabel"), "90,000");
}

TEST_F(EventsTab, TheClothHidesTheSameShareOfTheCarAfterARotation) {
  server.PassTime(8 * day);
  Open();
  Press("TakedownIntro");
  world::Play(2.2);
  const auto hidden = [&] {
    const Ref<SceneObject> cloth = tab->object->FindDescendant("ClothScroller");
    return RectOf(*cloth).Size().x / RectOf(*cloth->Parent()).Size().x;
  };
  const float before = hidden();
  EXPECT_LT(before, 1);
  Screen::SetDeviceSize(1920, 1080);
  world::Play(.5);
  EXPECT_NEAR(hidden(), before, .01f);
}

}  // namespace
