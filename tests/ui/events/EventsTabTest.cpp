#include "game/data/sheets/series/Series.h"
#include "game/data/sheets/ui/Copy/Popup.h"
#include "game/meta/events/ChainEventInfo.h"
#include "game/meta/missions/MissionData.h"
#include "game/profile/UserCaseData.h"
#include "game/profile/UserInventoryData.h"
#include "game/profile/UserProgressData.h"
#include "game/profile/server/ErrorCode.h"
#include "game/profile/server/ServerCallFiltering.h"
#include "game/race/modes/DMission.h"
#include "tests/ui/events/EventsTab.h"
#include "toolkit/framework/Fader.h"
#include "ui/events/CarRestrictionsCalendarPopup.h"
#include "ui/events/ChainEventPopups.h"
#include "ui/events/ChallengeOffer.h"
#include "ui/events/EventPanel.h"
#include "ui/events/LeaderboardPopup.h"
#include "ui/events/RacesPopup.h"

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
  EXPECT_EQ(SelectedId(), "Daily_Takedown") << "no event is new any more";
  tab->EventIdToSelectWhenLoaded = "VorlanEasy";
  Open();
  EXPECT_EQ(SelectedId(), "VorlanEasy");
}

TEST_F(EventsTab, APressDuringTheOpeningReplacesTheAutomaticSelection) {
  tab->SetVisible(false, Transition::Instant);
  tab->SetVisible(true, Transition::Instant);
  ASSERT_TRUE(world::Await([&] { return !Cards().empty(); }));
  Press("Daily_Distance");
  EXPECT_EQ(SelectedId(), "Daily_Distance");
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
  EXPECT_EQ(Find("HeroEscort")->rect.LocalScale(), Vector3(1)) << "selecting the card has interrupted the reveal";
}

TEST_F(EventsTab, AfterARaceTheScreenStaysBlackUntilTheTabIsComplete) {
  tab->object->Destroy();
  tab = Templates::Make("home/HomeLiveEventsModule", screens->Canvas()->object)->Get<HomeLiveEventsModule>();
  const Ref<Canvas> blackScreen = UI::Fader::Instance()->object->Get<Canvas>();
  tab->SetVisible(true, Transition::Instant);
  tab->ParseHistoryTag({});
  world::Play(.2);
  EXPECT_TRUE(blackScreen->IsEnabled());
  EXPECT_TRUE(tab->DisplayOfferAfterRace) << "the race may have brought an offer";
  ASSERT_TRUE(world::Await([&] { return !blackScreen->IsEnabled(); }));
  EXPECT_TRUE(tab->ActivePanel());
}

TEST_F(EventsTab, ShowsKnownEventsIfTheRefreshFails) {
  const size_t cardCount = Cards().size();
  tab->SetVisible(false, Transition::Instant);
  world::Play(3);
  ServerCallFiltering::MAX_QUERIES = 0;  // blocks all calls
  tab->SetVisible(true, Transition::Instant);
  world::Play(1);
  ASSERT_TRUE(popups->IsPopupOpen(UIPopupType::Message));
  PressInPopup("ConfirmButton");
  world::Play(2);
  EXPECT_EQ(Cards().size(), cardCount);
  EXPECT_TRUE(tab->ActivePanel());
}

TEST_F(EventsTab, AnUnclaimedPrizeComesFirstAndCanBeClaimedOnce) {
  DriveTodaysTakedowns();
  server.PassTime(9 * day);  // so long that the server has deleted the result, but not the prize
  Open();
  const Card first = Cards().at(0);
  EXPECT_EQ(first->LiveEventData()->ID(), "Daily_Takedown");
  Select("Daily_Takedown");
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
  SetPortrait(false);
  world::Play(1);
  const Ref<ScrollView> list = tab->object->FindDescendant("CarouselScrollRect")->Get<ScrollView>();
  for (const auto& [id, end] : {std::pair("Daily_Takedown", 0.f), {"VorlanHard", 1.f}}) {
    float previous = list->NormalizedPosition().x, largestStep = 0;
    tab->SelectEventInCarousel(id);
    for (int frame = 0; frame < 60; ++frame) {
      world::Frames();
      const float position = list->NormalizedPosition().x;
      largestStep = std::max(largestStep, std::abs(position - previous));
      previous = position;
      EXPECT_GT(position, -.01f);
      EXPECT_LT(position, 1.01f);
    }
    EXPECT_NEAR(previous, end, .01f);
    EXPECT_LT(largestStep, .2f) << "the list jumps";
  }
}

TEST_F(EventsTab, TheEdgeOfTheScreenCutsACardOff) {
  for (const auto& [width, height] : {std::pair(1280, 720), {1024, 768}, {2340, 1080}, {450, 800}, {1080, 2400}}) {
    Screen::SetDeviceSize(width, height);
    Select("Daily_Takedown");
    float visibleWidth = 0;  // of the card at the edge, in pixels
    for (const Card& card : Cards()) {
      const float left = card->rect.ToScreen()(card->rect.Rect().min).x, right = card->rect.ToScreen()(card->rect.Rect().max).x;
      if (left < float(width) && right > float(width)) visibleWidth = float(width) - left;
    }
    EXPECT_GT(visibleWidth, .02f * float(width)) << width << " x " << height;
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
    const Ref<LiveEventProgressBar> bar = ShowPrizeBar(id);
    const RectTransform& label = RectOf(*bar->object->FindDescendant("ProgressLabel"));
    for (int i = 0; i < 20; ++i) {
      EXPECT_LE(label.ToScreen()(label.Rect().max).x, Screen::Width()) << id;
      world::Frames();
    }
  }
}

TEST_F(EventsTab, EnteringAnEventKeepsOnlyAMissionThatItCanComplete) {
  Shared<MissionData>& mission = Storage::User().ProgressData().currentMission;
  Select("Daily_Takedown");
  const auto enterWithMission = [&](const char* id) {
    mission = MakeShared<MissionData>(0, DMission::GetMission(id), 1, 0.f);
    Press("Daily_Takedown");
    EXPECT_TRUE(UIPopupManager::IsAnyPopupOpen());
    CloseAllPopups();
  };
  enterWithMission("Campaign_Chapter01_Mission_01");
  EXPECT_FALSE(mission) << "a dialogue of the campaign would open before the race";
  enterWithMission("ChallengeMission_29");
  EXPECT_FALSE(mission) << "the mission is about distance";
  enterWithMission("ChallengeMission_48");
  EXPECT_TRUE(mission);
}

TEST_F(EventsTab, APressedCardIgnoresFurtherPressesForAMoment) {
  const Card card = Find("Daily_Takedown");
  const Ref<KovraButton> button = card->object->FindDescendant("Button")->Get<KovraButton>();
  for (int press = 0; press < 2; ++press) {
    button->onClick();
    world::Frames(2);
    EXPECT_TRUE(button->IsInteractable());
  }
  EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen()) << "the second press came too soon";
  world::Play(1);
  button->onClick();
  EXPECT_TRUE(UIPopupManager::IsAnyPopupOpen());
}

TEST_F(EventsTab, APanelThatIsStillFadingInFadesOutWithoutAFlash) {
  Press("Daily_Takedown");
  tab->SelectEventInCarousel("HeroEscort");
  const Ref<CanvasGroup> panel = tab->object->FindDescendant("SpecialEventPanel")->Get<CanvasGroup>();
  ASSERT_TRUE(world::Await([&] { return panel->Alpha() > .2f; }));
  const float before = panel->Alpha();
  tab->SelectEventInCarousel("VorlanEasy");
  for (int frame = 0; frame < 30; ++frame) {
    EXPECT_LE(panel->Alpha(), before);
    world::Frames();
  }
}

TEST_F(EventsTab, AHeroEventShowsTheBonusOfItsCar) {
  ASSERT_EQ(SelectedId(), "HeroEscort");
  const Ref<SceneObject> panel = tab->object->FindDescendant("SpecialEventPanel");
  EXPECT_EQ(TextOf(panel, "BonusText"), "Upgrade all cars power up to");
  EXPECT_EQ(TextOf(panel, "GlobalBonusMaxLabelTop"), "7<sup><size=85%>.5%</size></sup>");
}

TEST_F(EventsTab, CardsAndPanelsDescribeTheirEvents) {
  using testing::ElementsAre, testing::IsSupersetOf, testing::_;
  const struct {
    const char* id;
    testing::Matcher<std::vector<std::string>> cardTexts;
    testing::Matcher<std::vector<std::string>> panelTexts;
  } events[] = {
      {"Daily_Takedown", ElementsAre("RAMPAGE", "Takedown", "Open to all cars", "Race", _),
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
          IsSupersetOf({"COMPLETE Vorlan Survival - Easy TO UNLOCK THIS EVENT"})},
  };
  for (auto& [id, cardTexts, panelTexts] : events) {
    Select(id);
    EXPECT_THAT(Texts(Find(id)->object), cardTexts) << id;
    EXPECT_THAT(Texts(tab->ActivePanel()->object), panelTexts) << id;
  }
}

TEST_F(EventsTab, AChallengeShowsWhenTheDailyCashLimitIsReached) {
  Press("Daily_Takedown");
  const auto challenge = Event<ChallengeInfo>("Daily_Takedown");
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

// The race tab announces the event, too, but a player who reaches the second level in a challenge returns to this tab.
TEST_F(EventsTab, TheEnduranceEventIsIntroducedWhenItIsFirstSelected) {
  UserTutorialData& tutorials = Storage::User().TutorialData();
  tutorials.SetTutorialProgress(Tutorial::DailyDistance, 0, {.forceIfLess = true});
  const auto opensIntroduction = [&] {
    Press("Daily_Takedown");
    Press("Daily_Distance");
    EXPECT_EQ(tutorials.HasTutorialStarted(Tutorial::DailyDistance), popups->IsPopupOpen(UIPopupType::Conversation));
    return popups->IsPopupOpen(UIPopupType::Conversation);
  };
  EXPECT_FALSE(opensIntroduction()) << "the event is still locked";
  const Row<DServerCall> call = Data_Common::ServerCalls().profileUpdateInventory();
  AnswerTo(call, {Value::Map{{"c_Level", 1}}});
  Storage::User().InventoryData().ParseInventoryItemsChanged(call, ErrorCode::SUCCESS);
  tutorials.SetTutorialProgress(Tutorial::EndlessTakedown, 1, {.forceIfLess = true});
  EXPECT_FALSE(opensIntroduction()) << "another tutorial is active";
  tutorials.SetTutorialComplete(Tutorial::EndlessTakedown);
  EXPECT_TRUE(opensIntroduction());
}

TEST_F(EventsTab, EventNamesAdaptTheirSizeToTheOrientation) {
  const auto nameSize = [&](const char* panel) {
    return tab->object->FindDescendant(panel)->FindDescendant("EventHeader/Headline/Name/NameLabel")->Get<TextLabel>()->FontSize();
  };
  Press("Daily_Takedown");
  const float portraitSize = nameSize("ChallengeEventPanel");
  SetPortrait(false);
  world::Play(1);
  const float landscapeSize = nameSize("ChallengeEventPanel");
  EXPECT_LT(landscapeSize, portraitSize);
  Press("Daily_Distance");
  EXPECT_EQ(nameSize("ChallengeEventPanel"), landscapeSize);
  const Value::Map onlyMuscle{{"carTypes", Value::List{"Muscle"}}};
  Find("VorlanEasy")->LiveEventData()->ParseServerData(Value::Map{{"restrictions", Value::List{onlyMuscle}}});
  Press("VorlanEasy");
  EXPECT_FLOAT_EQ(nameSize("ChainEventPanel"), landscapeSize * .7f) << "a long name leaves room for the car restrictions";
  SetPortrait(true);
  world::Play(1);
  EXPECT_FLOAT_EQ(nameSize("ChainEventPanel"), portraitSize * .7f);
}

TEST_F(EventsTab, ACardShowsTheServersPicture) {
  const Card card = Find("HeroEscort");
  const Ref<RawImage> picture = card->object->FindDescendant("ThumbBackground")->Get<RawImage>();
  const Ref<Texture> builtInTexture = picture->GetTexture();
  card->LiveEventData()->ParseServerData(RunningEvent({{"eventImage", server.Address() + "../pictures/looks.jpg"}}));
  card->Init(card->LiveEventData());
  EXPECT_TRUE(world::Await([&] { return picture->GetTexture() && picture->GetTexture() != builtInTexture; }));
  EXPECT_EQ(picture->GetTexture()->Width(), 800);
}

TEST_F(EventsTab, TheCloseButtonClosesEachPopup) {
  const auto challenge = OfferCards();
  const auto chain = Event<ChainEventInfo>("VorlanEasy");
  const std::function<Ref<UIPopupBase>()> openers[] = {
      [&] { return UI::Popups::CarRestrictionsCalendarPopup::ShowCarRestrictionCalendar(challenge); },
      [&] { return UI::Popups::ChainEventEntryPopup::ShowChainEventEntryPopup(chain, {}); },
      [&] { return UI::Popups::ChallengeOfferPopup::ShowChallengeOffer(challenge, {}); },
      [] { return UI::Popups::RacesPopup::ShowRacesPopup(Data_Series::Series().HeroEscort(), {}); },
      [&] { return UI::Popups::LeaderboardPopup::ShowLeaderboardPopup({}, challenge->GameMode(), challenge); }};
  for (auto& open : openers) {
    const Ref<UIPopupBase> popup = open();
    ASSERT_TRUE(popup);
    const std::string name = popup->object->name;
    world::Play(1);
    PressInPopup("CloseButton");
    world::Play(1);
    EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen()) << name;
    CloseAllPopups();
  }
}

}  // namespace
