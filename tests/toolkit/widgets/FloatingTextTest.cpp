/*
 * Creates short messages at a position on the screen and follows them while they rise, move, and
 * vanish. The manager keeps them by id: as long as a text with an id exists, creating it again
 * returns the existing one. The tests therefore check both the text and whether the manager still
 * knows its id.
 */
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/widgets/FloatingText.h"

using namespace engine;
using namespace world;

namespace {

// Positions are in pixels. On the test's screen, a unit is a pixel.
struct FloatingTexts : BareInterface {
  Ref<FloatingText> Show(const std::string& id, const std::string& text, Vector2 position) {
    return FloatingTextManager::Create(id, text, position, &screens->Canvas()->rect);
  }
};

}  // namespace

TEST_F(FloatingTexts, RiseAndDisappear) {
  const Ref<FloatingText> text = Show("locked", "Locked", middle);
  Play(.8);
  // After 0.8 s the text must have covered more than 40% of its way up.
  EXPECT_GT(text->rect.Position().y, middle.y + .4f * FloatingText::DISTANCE);
  Play(3);  // longer than the animation
  // A reference turns false once its object is destroyed. The manager must forget the id as well,
  // or the next message with it could not be created.
  EXPECT_FALSE(text);
  EXPECT_FALSE(FloatingTextManager::HasCreated("locked"));
}

TEST_F(FloatingTexts, MoveToTheNextTapOnTheSameElement) {
  constexpr Vector2 nextTap{300, 800};
  const Ref<FloatingText> text = Show("locked", "Locked", middle);
  Play(.8);
  // The first text is still visible, so it is moved instead of joined by a second one. Only its
  // position changes.
  EXPECT_EQ(Show("locked", "Other", nextTap), text);
  EXPECT_EQ(Vector2(text->rect.Position()), nextTap);
  EXPECT_EQ(text->object->Get<TextLabel>(Scope::Descendants)->Text(), "Locked") << "the message should keep its words";
}

TEST_F(FloatingTexts, StayOnTheScreen) {
  // Both positions are 10 pixels from an edge. Centred there, half of this long text would lie
  // outside the screen, so it has to be shifted inwards.
  for (const float x : {10.f, portraitScreen.x - 10}) {
    const Ref<FloatingText> text = Show("edge", "Reach 400 points first", {x, middle.y});
    const float halfWidth = text->object->Get<TextLabel>(Scope::Descendants)->PreferredSize().x / 2;
    EXPECT_GT(text->rect.Position().x - halfWidth, 0);
    EXPECT_LT(text->rect.Position().x + halfWidth, portraitScreen.x);
  }
}

TEST_F(FloatingTexts, DoNotAffectTheLayoutOfLists) {
  Templates::SetText("test/list",
      R"({ "rect": ["center", 0, 0, 900, 100], "VerticalLayout": {}, "FitContent": { "height": true },
          "children": { "Item": { "LayoutElement": { "size": [-1, 300] } } } })");
  const Ref<RectTransform> list = &RectOf(*Templates::Make("test/list", screens->Canvas()->object));
  Frames(2);
  // Hands over the list itself, whose height follows its content. If the message counted as an
  // item, the list would grow beyond the 300 units of its only real item.
  const Ref<FloatingText> text = FloatingTextManager::Create("bought", "Already purchased", list->Position(), list);
  Frames(2);
  EXPECT_EQ(list->Height(), 300);
  EXPECT_NEAR(text->rect.Position().x, list->Position().x, 1);
}
