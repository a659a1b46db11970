// The texts and pictures with which cards and panels describe their events.
#include "game/data/sheets/ui/Copy/Popup.h"
#include "tests/ui/events/EventsTab.h"

using namespace engine;

namespace {

TEST_F(EventsTab, CardsAndPanelsDescribeTheirEvents) {
  using testing::ElementsAre, testing::IsSupersetOf;
  const auto timeLeft = testing::_;
  const char* const requiredPower = "2";
  const struct {
    const char* id;
    testing::Matcher<std::vector<std::string>> cardTexts;
    testing::Matcher<std::vector<std::string>> panelTexts;
  } events[] = {
      {"Daily_Takedown", ElementsAre("RAMPAGE", "Takedown", "Open to all cars", "Race", timeLeft),
          IsSupersetOf({"RAMPAGE", "Takedown", "Group 1", "Daily limit", "Leaderboard", "Points", "01", "04"})},
      {"Daily_Distance", ElementsAre("ENDURANCE", "Distance", "Open to all cars", requiredPower),
          IsSupersetOf({"Locked", "Garage Power 2 Required", "Upgrade your cars"})},
      {"Daily_Distance_Siberia", IsSupersetOf({"ICE RUSH", "Distance", requiredPower}),
          IsSupersetOf({"ICE RUSH", "Garage Power 2 Required", "Upgrade your cars"})},
      {"HeroEscort", ElementsAre("Hero Event", "Win the car", "Loan car", "Race", timeLeft),
          ElementsAre("Hero", "Win the car", timeLeft, "Loan car", "Master all 56 races and win", "The ESCORT RS1600",
              "Upgrade all cars power up to", "7<sup><size=85%>.5%</size></sup>", "0/56")},
      {"VorlanEasy", ElementsAre("Vorlan Survival", "WHITE CLOUD - Easy", "Loan car", "Free Entry", timeLeft),
          ElementsAre("Vorlan Survival", "WHITE CLOUD - Easy", timeLeft, "Loan car", "<color=#ffda00>Win</color>", timeLeft)},
      {"VorlanMedium", ElementsAre("Vorlan Survival", "WHITE CLOUD - Medium", "Loan car", timeLeft),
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
    EXPECT_EQ(label->Text(), "0/500") << "the bar begins empty, and never shows an old value";
    world::Play(2);
    EXPECT_EQ(label->Text(), earned < 500 ? "300/500" : UICopy::Popup_Challenges_Limit_Reached()->copy());
  }
}

TEST_F(EventsTab, ACardShowsTheServersPicture) {
  const Card card = Find("HeroEscort");
  const Ref<RawImage> picture = card->object->FindDescendant("ThumbBackground")->Get<RawImage>();
  const Ref<Texture> builtInTexture = picture->GetTexture();
  // The server has its pictures beside the folder of its calls.
  card->LiveEventData()->ParseServerData(RunningEvent({{"eventImage", server.Address() + "../pictures/looks.jpg"}}));
  card->Init(card->LiveEventData());
  EXPECT_TRUE(world::Await([&] { return picture->GetTexture() && picture->GetTexture() != builtInTexture; }));
  constexpr int pictureWidth = 800;  // width of assets/server/pictures/looks.jpg in pixels
  EXPECT_EQ(picture->GetTexture()->Width(), pictureWidth);
}

// The name of the selected event on its panel. Tests begin in portrait.
struct EventName : EventsTab {
  float Size() const {  // returns the font size of the name on the panel of the selected event
    return tab->ActivePanel()->object->FindDescendant("EventHeader/Headline/Name/NameLabel")->Get<TextLabel>()->FontSize();
  }
  void Rotate(bool toPortrait) {
    SetPortrait(toPortrait);
    world::Play(1);
  }
};

TEST_F(EventName, IsSmallerInLandscape) {
  Press("Daily_Takedown");
  const float portraitSize = Size();
  Rotate(/*toPortrait=*/false);
  const float landscapeSize = Size();
  EXPECT_LT(landscapeSize, portraitSize);
  Press("Daily_Distance");
  EXPECT_EQ(Size(), landscapeSize);
}

TEST_F(EventName, LeavesRoomForCarRestrictionsIfItIsLong) {
  Press("VorlanEasy");
  const float normalSize = Size();
  const Value::Map onlyMuscle{{"carTypes", Value::List{"Muscle"}}};
  Find("VorlanEasy")->LiveEventData()->ParseServerData(Value::Map{{"restrictions", Value::List{onlyMuscle}}});
  for (const char* id : {"Daily_Takedown", "VorlanEasy"}) Select(id);  // selects the event again, which updates its panel
  EXPECT_LT(Size(), .8f * normalSize);
  for (const bool isPortrait : {false, true}) Rotate(isPortrait);
  EXPECT_LT(Size(), .8f * normalSize) << "after a rotation";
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

}  // namespace
