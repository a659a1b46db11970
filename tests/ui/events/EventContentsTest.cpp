// The texts and pictures with which cards and panels describe their events.
#include "game/data/sheets/ui/Copy/Popup.h"
#include "tests/ui/events/EventsTab.h"

using namespace engine;

namespace {

// ElementsAre fixes the whole list and its order, so an additional label on a card fails the test.
// IsSupersetOf ignores the order and lets further texts through, which suits panels of which only
// some texts matter here.
TEST_F(EventsTab, CardsAndPanelsDescribeTheirEvents) {
  using testing::ElementsAre, testing::IsSupersetOf;
  // The remaining time depends on the clock, so any text is accepted. In ElementsAre the wildcard
  // still demands that there is exactly one text at its place.
  const auto timeLeft = testing::_;
  const char* const requiredPower = "2";
  const struct {
    const char* id;
    // The two kinds of matchers have different types. Matcher<> wraps both, so that they fit into
    // one array.
    testing::Matcher<std::vector<std::string>> cardTexts;
    testing::Matcher<std::vector<std::string>> panelTexts;
  } events[] = {
      {.id = "Daily_Takedown",
          .cardTexts = ElementsAre("RAMPAGE", "Takedown", "Open to all cars", "Race", timeLeft),
          .panelTexts = IsSupersetOf({"RAMPAGE", "Takedown", "Group 1", "Daily limit", "Leaderboard", "Points", "01", "04"})},
      {.id = "Daily_Distance",
          .cardTexts = ElementsAre("ENDURANCE", "Distance", "Open to all cars", requiredPower),
          .panelTexts = IsSupersetOf({"Locked", "Garage Power 2 Required", "Upgrade your cars"})},
      {.id = "Daily_Distance_Siberia",
          .cardTexts = IsSupersetOf({"ICE RUSH", "Distance", requiredPower}),
          .panelTexts = IsSupersetOf({"ICE RUSH", "Garage Power 2 Required", "Upgrade your cars"})},
      {.id = "HeroEscort",
          .cardTexts = ElementsAre("Hero Event", "Win the car", "Loan car", "Race", timeLeft),
          .panelTexts = ElementsAre("Hero", "Win the car", timeLeft, "Loan car", "Master all 56 races and win", "The ESCORT RS1600",
              "Upgrade all cars power up to", "7<sup><size=85%>.5%</size></sup>", "0/56")},
      {.id = "VorlanEasy",
          .cardTexts = ElementsAre("Vorlan Survival", "WHITE CLOUD - Easy", "Loan car", "Free Entry", timeLeft),
          .panelTexts =
              ElementsAre("Vorlan Survival", "WHITE CLOUD - Easy", timeLeft, "Loan car", "<color=#ffda00>Win</color>", timeLeft)},
      {.id = "VorlanMedium",
          .cardTexts = ElementsAre("Vorlan Survival", "WHITE CLOUD - Medium", "Loan car", timeLeft),
          .panelTexts = IsSupersetOf({"COMPLETE Vorlan Survival - Easy TO UNLOCK THIS EVENT"})},
  };
  for (auto& [id, cardTexts, panelTexts] : events) {
    // The selection has to come first, because ActivePanel() below is the panel of whichever event
    // is selected.
    Select(id);
    EXPECT_THAT(Texts(Find(id)->object), cardTexts) << id;
    EXPECT_THAT(Texts(tab->ActivePanel()->object), panelTexts) << id;
  }
}

// The same bar is set up twice with a limit of 500. With 300 earned it ends at "300/500"; with 500
// earned the limit is reached, and a sentence replaces the numbers.
TEST_F(EventsTab, AChallengeShowsWhenTheDailyCashLimitIsReached) {
  Select("Daily_Takedown");
  const auto challenge = Event<ChallengeInfo>("Daily_Takedown");
  const Ref<LiveEventProgressBar> bar = tab->ActivePanel()->object->Get<LiveEventProgressBar>(Scope::Descendants);
  const Ref<TextLabel> label = bar->object->Get<TextLabel>(Scope::Descendants);
  const struct {
    int earned;
    std::string text;
  } states[] = {{300, "300/500"}, {500, UICopy::Popup_Challenges_Limit_Reached()->copy()}};
  for (const auto& [earned, text] : states) {
    challenge->ParseCashCap(Value::Map{{"cashCap", Value::Map{{"max", 500}, {"earned", earned}}}});
    // Setting the bar up again restarts its animation. The label is read at once, before a frame
    // passes, so it has to show 0 even when the previous round ended at 300.
    bar->SetupEventBar(challenge, LiveEventProgressBar::Style::Simple);
    EXPECT_EQ(label->Text(), "0/500") << "the bar doesn't begin empty";
    world::Play(2);  // until the bar has filled
    EXPECT_EQ(label->Text(), text);
  }
}

TEST_F(EventsTab, ACardShowsTheServersPicture) {
  const Card card = Find("HeroEscort");
  const Ref<RawImage> picture = card->object->FindDescendant("ThumbBackground")->Get<RawImage>();
  // Remembered before the card is initialised again, because the download is recognised only by
  // the texture being a different one.
  const Ref<Texture> builtInTexture = picture->GetTexture();
  // The server's address leads to the folder for calls. The pictures are in a folder beside it.
  card->LiveEventData()->ParseServerData(RunningEvent({{"eventImage", server.Address() + "../pictures/looks.jpg"}}));
  // The card has been initialised with this event before. Doing it again makes it take up the
  // picture that was added to the event's data.
  card->Init(card->LiveEventData());
  // The first condition keeps a moment without any texture from counting as the new picture.
  EXPECT_TRUE(world::Await([&] { return picture->GetTexture() && picture->GetTexture() != builtInTexture; }));
  constexpr int pictureWidth = 800;  // width of assets/server/pictures/looks.jpg in pixels
  // Another texture alone could be some other picture, so the width ties it to the file on the
  // server.
  EXPECT_EQ(picture->GetTexture()->Width(), pictureWidth);
}

// ---- the name of the selected event on its panel

// The tests begin in portrait.
struct EventName : EventsTab {
  // Looks the label up on each call, so after another selection it measures the panel that is
  // active then, not the earlier one.
  float FontSize() const {
    return tab->ActivePanel()->object->FindDescendant("EventHeader/Headline/Name/NameLabel")->Get<TextLabel>()->FontSize();
  }
  void RotateTo(const Vector2& screen) {
    ResizeScreen(screen);
    world::Play(1);
  }
};

TEST_F(EventName, IsSmallerInLandscape) {
  Select("Daily_Takedown");
  const float portraitSize = FontSize();
  RotateTo(landscapeScreen);
  const float landscapeSize = FontSize();
  EXPECT_LT(landscapeSize, portraitSize);
  // This panel is selected only after the rotation, so it has to pick up the landscape size
  // without having seen the change itself.
  Select("Daily_Distance");
  EXPECT_EQ(FontSize(), landscapeSize) << "the next panel ignores the rotation";
}

TEST_F(EventName, LeavesRoomForCarRestrictionsIfItIsLong) {
  Select("VorlanEasy");
  // Measured before the restriction arrives, as the name still has the full room. If the size is
  // 50, the name must later be smaller than 40.
  const float smallSize = .8f * FontSize();
  const Value::Map onlyMuscle{{"carTypes", Value::List{"Muscle"}}};
  Find("VorlanEasy")->LiveEventData()->ParseServerData(Value::Map{{"restrictions", Value::List{onlyMuscle}}});
  for (const char* id : {"Daily_Takedown", "VorlanEasy"}) Select(id);  // selects the event again, which updates its panel
  EXPECT_LT(FontSize(), smallSize);
  // Ends in portrait, the orientation in which smallSize was measured. Ending in landscape would
  // prove nothing, as names are smaller there anyway.
  for (const Vector2& screen : {landscapeScreen, portraitScreen}) RotateTo(screen);
  EXPECT_LT(FontSize(), smallSize) << "after a rotation";
}

// ---- animations

TEST_F(EventsTab, TheProgressLabelStaysVisibleWhileTheBarBounces) {
  for (const char* id : {"HeroEscort", "VorlanEasy"}) {
    const Ref<LiveEventProgressBar> bar = ShowPrizeBar(id);
    RectTransform& label = RectOf(*bar->object->FindDescendant("ProgressLabel"));
    // Each round measures before it advances a frame, so the state directly after the setup is
    // checked too.
    for (int frame = 0; frame < 20; ++frame) {
      EXPECT_LE(BoxOnScreen(label).max.x, Screen::Width()) << id;
      world::Frames();
    }
  }
}

TEST_F(EventsTab, APanelThatIsStillFadingInFadesOutWithoutAFlash) {
  Select("Daily_Takedown");
  // Select() would let a whole second pass, but this test has to catch the panel in the middle of
  // its fade.
  tab->SelectEventInCarousel("HeroEscort");
  const Ref<CanvasGroup> panel = tab->object->FindDescendant("SpecialEventPanel")->Get<CanvasGroup>();
  ASSERT_TRUE(world::Await([&] { return panel->Alpha() > .2f; }));
  const float before = panel->Alpha();

  tab->SelectEventInCarousel("VorlanEasy");
  for (int frame = 0; frame < 30; ++frame) {
    // If the panel is at .25 when the next event is selected, a fade that started from 1 would
    // exceed this limit and show as a flash. The first check comes before any frame has passed.
    EXPECT_LE(panel->Alpha(), before);
    world::Frames();
  }
}

}  // namespace
