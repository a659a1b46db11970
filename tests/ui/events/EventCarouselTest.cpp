// The positions and sizes of the cards.
#include "tests/ui/events/EventsTab.h"

using namespace engine;

namespace {

TEST_F(EventsTab, ANewCardHasItsNormalSizeAfterTheReveal) {
  EXPECT_EQ(SelectedId(), "HeroEscort");  // the series that begins on this day, whose card was revealed
  EXPECT_EQ(Find("HeroEscort")->rect.LocalScale(), Vector3(1)) << "selecting the card has interrupted the reveal";
}

TEST_F(EventsTab, TheCarouselScrollsToTheSelectedCardWithinItsLimits) {
  SetPortrait(false);
  world::Play(1);
  const Ref<ScrollView> list = tab->object->FindDescendant("CarouselScrollRect")->Get<ScrollView>();
  // 0 is the left end of the list.
  for (const auto& [id, expectedPosition] : {std::pair("Daily_Takedown", 0.f), {"VorlanHard", 1.f}}) {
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
    EXPECT_NEAR(previous, expectedPosition, .01f);
    EXPECT_LT(largestStep, .2f) << "the list jumps";
  }
}

TEST_F(EventsTab, TheEdgeOfTheScreenCutsACardOff) {
  for (const auto& [width, height] : {std::pair(1280, 720), {1024, 768}, {2340, 1080}, {450, 800}, {1080, 2400}}) {
    Screen::SetDeviceSize(width, height);
    Select("Daily_Takedown");
    float visibleWidth = 0;  // width in pixels of the visible part of the card at the screen's edge
    for (const Card& card : Cards()) {
      const float left = card->rect.ToScreen()(card->rect.Rect().min).x;
      const float right = card->rect.ToScreen()(card->rect.Rect().max).x;
      if (left < float(width) && right > float(width)) visibleWidth = float(width) - left;
    }
    EXPECT_GT(visibleWidth, .02f * float(width)) << width << " x " << height;
  }
  const Card cardAtEdge = Cards().at(3);  // on the last of these screens, the fourth card is the one that is cut off
  Press(cardAtEdge->LiveEventData()->ID());
  world::Play(1);
  EXPECT_LT(cardAtEdge->rect.ToScreen()(cardAtEdge->rect.Rect().max).x, Screen::Width()) << "the pressed card stays cut off";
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

}  // namespace
