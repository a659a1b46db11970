#include "game/meta/events/ChainEventInfo.h"
#include "tests/ui/events/EventsTab.h"
#include "ui/cases/CaseInfoTooltip.h"
#include "ui/events/ChainEventPopups.h"
#include "ui/events/ChainRaceEntry.h"
#include "ui/events/SeriesProgressMarker.h"
#include "ui/garage/GarageCarViewCarInfo.h"

using namespace engine;

namespace {

// VorlanEasy, VorlanMedium and VorlanHard are three chapters of one chain, which have to be completed in this order.
TEST_F(EventsTab, AChapterIsLockedUntilThePreviousOneIsCompleted) {
  Press("VorlanMedium");
  EXPECT_EQ(SelectedId(), "VorlanMedium");
  EXPECT_FALSE(Find("VorlanMedium")->object->FindDescendant("RaceButton")->IsActive());
  const Ref<SceneObject> panel = tab->ActivePanel()->object;
  ASSERT_TRUE(panel->FindDescendant("MustCompleteChapterContainer")->IsActive());
  EXPECT_THAT(
      TextOf(panel, "MustCompleteChapterLabel"), testing::HasSubstr(Find("VorlanEasy")->LiveEventData()->GameMode()->NameSplit()));
  Press("VorlanMedium");
  EXPECT_FALSE(UIPopupManager::IsAnyPopupOpen());
}

TEST_F(EventsTab, AfterJoiningAChainEventItsFirstRaceCanBeStarted) {
  Press("VorlanEasy");  // selects the event
  Press("VorlanEasy");  // enters it
  ASSERT_TRUE(UIPopupManager::IsAnyPopupOpen());
  EXPECT_FALSE(popups->CurrentPopup()->object->FindDescendant("InfoButton")->IsActive())
      << "a button for help, although there is no article";
  EXPECT_THAT(Texts(popups->CurrentPopup()->object), testing::Contains("Free Entry"));
  const size_t cards = Cards().size();
  PressInPopup("JoinButton");
  ASSERT_TRUE(world::Await([&] { return !UIPopupManager::IsAnyPopupOpen(); }));
  world::Play(3);
  EXPECT_EQ(Cards().size(), cards) << "joining adds or removes a card";
  EXPECT_EQ(SelectedId(), "VorlanEasy");
  EXPECT_EQ(TextOf(Find("VorlanEasy")->object, "LabelButton"), "Race 1/5");
  const char* const notDrivenYet = "- - -";
  const char* const firstPrize = "9.3mi";  // the distance that it requires
  EXPECT_THAT(Texts(tab->ActivePanel()->object),
      testing::IsSupersetOf({"Distance", "01", "SIBERIA", "The Docks", notDrivenYet, firstPrize}));
  EXPECT_THAT(Texts(tab->ActivePanel()->object), testing::Not(testing::Contains(testing::StartsWith("0 "))))
      << "a best score without a race";
  Press("VorlanEasy");
  ASSERT_TRUE(popups->IsPopupOpen(UIPopupType::Garage_Car)) << "the loan car isn't shown before the race";
  world::Play(1);
  popups->CurrentPopup()->object->Get<GarageCarViewCarInfo>(Scope::Descendants)->RaceButtonClicked();
  popups->CurrentPopup()->ClosePopup();
  world::Frames();
  EXPECT_TRUE(popups->IsPopupOpen(UIPopupType::Garage_Car)) << "the popup can be closed while the race starts";
}

TEST_F(EventsTab, JoiningWorksDuringARefresh) {
  Select("VorlanEasy");
  tab->RefreshEventsData();  // as when the tab has just opened
  Press("VorlanEasy");
  ASSERT_TRUE(popups->IsPopupOpen(UIPopupType::ChainEventEntry));
  PressInPopup("JoinButton");
  const auto hasJoined = [&] {  // the cards are replaced meanwhile
    return std::ranges::any_of(Cards(),
        [](const Card& card) { return card->LiveEventData()->ID() == "VorlanEasy" && card->LiveEventData()->HasEnteredEvent(); });
  };
  EXPECT_TRUE(world::Await(hasJoined, /*seconds=*/5));
}

TEST_F(EventsTab, TheFinalMessageOfAChainEventDependsOnTheScore) {
  const auto chain = Event<ChainEventInfo>("VorlanEasy");
  const std::string race = chain->Progress().at(0)->Race()->id;
  constexpr int required = 4000;  // m that the last prize requires: 2.5 miles
  for (const auto& [best, message] :
      {std::pair(required - 1, "you survived 2.5"), {required, "the furthest anyone has taken my truck"}}) {
    chain->ParseServerData(Value::Map{{"overallScoreBest", best}, {"progress", Value::Map{{race, Value::Map{{"best", best}}}}},
        {"prizes", Value::List{Value::Map{{"scoreRequired", required}}}}});
    const auto popup = UI::Popups::ChainEventCompletePopup::ShowChainEventCompletePopup(chain, {});
    EXPECT_THAT(TextOf(popup->object, "MessageLabel"), testing::HasSubstr(message));
    EXPECT_EQ(TextOf(popup->object, "HeadlineLabelTop") + " " + TextOf(popup->object, "HeadlineLabelBot"), "Chapter Reward");
    world::Play(1);
    Close(popup);
  }
}

TEST_F(EventsTab, AChainRaceKeepsTheBestDistance) {
  const auto chain = Event<ChainEventInfo>("VorlanEasy");
  ChainEventProgressData race(chain->Progress()[0]->Race(), Value::Map{{"previous", 4200}, {"current", 3100}, {"best", 4200}});
  race.CheckState(/*isCurrent=*/false);
  const auto row = Create<ChainRaceEntry>("events/chain-race");
  row->Setup(/*raceNumber=*/1, race);
  EXPECT_TRUE(TextOf(row->object, "RaceScoreLabel").starts_with("2.61 ")) << "not the best distance in miles";
}

TEST_F(EventsTab, TheLastPrizeStaysAtTheEndOfTheBarAfterARotation) {
  const Ref<LiveEventProgressBar> bar = ShowPrizeBar("VorlanEasy");
  const RectTransform& prizes = RectOf(*bar->object->FindDescendant("SeriesButtonsContainer"));
  for (const bool isPortrait : {false, true, false}) {
    SetPortrait(isPortrait);
    world::Frames(3);
    const RectTransform& last = RectOf(*prizes.object->Children().back());
    EXPECT_NEAR(last.ToScreen()(last.Rect().Center()).x, prizes.ToScreen()(prizes.Rect().max).x, 1) << "portrait: " << isPortrait;
  }
}

TEST_F(EventsTab, ATapOnAPrizeMarkerOpensItsTooltipAndASecondOneClosesIt) {
  const Ref<LiveEventProgressBar> bar = ShowPrizeBar("VorlanEasy");
  world::Play(2);
  const auto markers = bar->object->All<SeriesProgressMarker>(Scope::Descendants);
  ASSERT_GT(markers.size(), 1u);
  const struct {
    size_t marker;
    bool opensTooltip;
  } taps[] = {{.marker = 0, .opensTooltip = true}, {.marker = 1, .opensTooltip = true}, {.marker = 1, .opensTooltip = false},
      {.marker = 0, .opensTooltip = true}};
  for (auto& [marker, opensTooltip] : taps) {
    const RectTransform& rect = markers[marker]->rect;
    Tap(rect.ToScreen()(rect.Rect().Center()));
    world::Play(.5);
    const auto tooltip = SceneObject::FindInScenes<UI::CaseInfoTooltip>();
    EXPECT_EQ(tooltip && tooltip->object->IsActive(), opensTooltip) << "marker " << marker;
  }
}

}  // namespace
