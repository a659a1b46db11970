#include "tests/toolkit/framework/Interface.h"
#include "toolkit/widgets/FloatingText.h"
using namespace engine;
using namespace world;

namespace {
struct FloatingTexts : BareInterface {};
}  // namespace

TEST_F(FloatingTexts, AppearOncePerMessage) {
  const Ref<RectTransform> parent = &screens->Canvas()->rect;
  constexpr float startHeight = 500;
  auto text = FloatingTextManager::Create("locked", "Locked", {500, startHeight}, parent);
  Play(.8);  // part of its animation
  EXPECT_GT(text->rect.Position().y, startHeight + 60) << "the text rises";
  // The same message again: the text moves there, but keeps its words.
  EXPECT_EQ(FloatingTextManager::Create("locked", "Other", {300, 800}, parent), text);
  EXPECT_EQ(Vector2(text->rect.Position()), Vector2(300, 800));
  EXPECT_EQ(text->object->Get<TextLabel>(Scope::Descendants)->Text(), "Locked");
  Play(3);  // longer than its animation
  EXPECT_FALSE(text);
  EXPECT_FALSE(FloatingTextManager::HasCreated("locked"));
}

TEST_F(FloatingTexts, StayOnTheScreen) {
  for (const float x : {10.f, float(Screen::Width()) - 10}) {
    const auto text = FloatingTextManager::Create("edge", "Reach 400 points first", {x, 500}, &screens->Canvas()->rect);
    const Ref<TextLabel> label = text->object->Get<TextLabel>(Scope::Descendants);
    const float half = label->PreferredSize().x / 2 * screens->Canvas()->ScaleFactor(), middle = text->rect.Position().x;
    EXPECT_GT(middle - half, 0);
    EXPECT_LT(middle + half, Screen::Width());
  }
}

TEST_F(FloatingTexts, DoNotAffectTheLayoutOfLists) {
  Templates::SetText("test/list",
      R"({ "rect": ["center", 0, 0, 900, 100], "VerticalLayout": {}, "FitContent": { "height": true },
          "children": { "Item": { "LayoutElement": { "size": [-1, 300] } } } })");
  const Ref<RectTransform> list = &RectOf(*Templates::Make("test/list", screens->Canvas()->object));
  Frames(2);
  const auto text = FloatingTextManager::Create("bought", "Already purchased", list->Position(), list);
  Frames(2);
  EXPECT_EQ(list->Height(), 300);
  EXPECT_NEAR(text->rect.Position().x, list->Position().x, 1);
}
