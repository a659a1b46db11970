// The positions and sizes of the cards.
#include "tests/ui/events/EventsTab.h"

using namespace engine;

namespace {

TEST_F(EventsTab, ANewCardHasItsNormalSizeAfterTheReveal) {
  EXPECT_EQ(SelectedId(), "HeroEscort");  // the series that begins on this day; its card was revealed
  EXPECT_EQ(Find("HeroEscort")->rect.LocalScale(), Vector3(1)) << "selecting the card has interrupted the reveal";
}

TEST_F(EventsTab, TheCarouselScrollsSmoothlyToTheSelectedCard) {
  SetPortrait(false);
  world::Play(1);
  const Ref<ScrollView> list = tab->object->FindDescendant("CarouselScrollRect")->Get<ScrollView>();
  const auto position = [&] { return list->NormalizedPosition().x; };  // 0 at the left end of the list, 1 at its right end
  const struct {
    const char* id;
    float end;
  } cards[] = {{.id = "Daily_Takedown", .end = 0}, {.id = "VorlanHard", .end = 1}};
  for (const auto& [id, end] : cards) {
    SCOPED_TRACE(id);
    tab->SelectEventInCarousel(id);
    for (int frame = 0; frame < 60; ++frame) {
      const float previous = position();
      world::Frames();
      EXPECT_NEAR(position(), previous, .2f) << "the list jumps";
      EXPECT_GT(position(), -.01f) << "the list scrolls beyond its left end";
      EXPECT_LT(position(), 1.01f) << "the list scrolls beyond its right end";
    }
    EXPECT_NEAR(position(), end, .01f);
  }
}

// A card that is cut off tells the player that the list continues.
TEST_F(EventsTab, TheEdgeOfTheScreenCutsACardOff) {
  for (const Vector2& screen : {Vector2(1280, 720), {1024, 768}, {2340, 1080}, {450, 800}, {1080, 2400}}) {
    SCOPED_TRACE("on a screen of " + std::to_string(int(screen.x)) + " x " + std::to_string(int(screen.y)));
    ResizeScreen(screen);
    Select("Daily_Takedown");
    float visibleWidth = 0;  // pixels of the card that is cut off
    for (const Card& card : Cards()) {
      const Box box = BoxOnScreen(card->rect);
      const bool isCutOff = box.min.x < screen.x && box.max.x > screen.x;
      if (isCutOff) visibleWidth = screen.x - box.min.x;
    }
    EXPECT_GT(visibleWidth, .02f * screen.x);
  }
}

TEST_F(EventsTab, APressedCardMovesFullyIntoView) {
  ResizeScreen({1080, 2400});
  Select("Daily_Takedown");
  const Card cutOffCard = Find("HeroEscort");
  ASSERT_GT(BoxOnScreen(cutOffCard->rect).max.x, Screen::Width());
  Press("HeroEscort");
  world::Play(1);
  EXPECT_LT(BoxOnScreen(cutOffCard->rect).max.x, Screen::Width());
}

TEST_F(EventsTab, TheSelectedCardStaysVisibleWhenTheScreenIsResized) {
  tab->SelectEventInCarousel("VorlanHard");
  for (const Vector2& screen : {Vector2(1920, 1080), {1080, 1200}, {1080, 1920}}) {
    ResizeScreen(screen);
    world::Play(1);
    EXPECT_LE(BoxOnScreen(Find("VorlanHard")->rect).max.x, Screen::Width()) << screen.x << " x " << screen.y;
  }
}

}  // namespace
