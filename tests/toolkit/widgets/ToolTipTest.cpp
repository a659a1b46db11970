#include "tests/toolkit/framework/Interface.h"
#include "toolkit/widgets/FloatingText.h"
#include "toolkit/widgets/KovraButton.h"
using namespace engine;
using namespace world;

namespace {

struct ToolTips : Interface {
  ToolTips() : Interface(false) { screens->SetEnabled(false); }
  Ref<KovraButton> MakeButton(float y, const std::string& tooltip) {
    Templates::SetText("test/button",
        "{ \"use\": \"widgets/button\", \"KovraButton\": { \"hasTooltip\": true, \"tooltipData\": { " + tooltip + " } } }");
    auto object = Templates::Make("test/button", screens->Canvas()->object);
    RectOf(object)->SetPlace({{0, 0}, {0, 0}, {.5f, .5f}, {540, y}, {400, 100}});
    auto button = object->Get<KovraButton>();
    subscriptions.push_back(button->onClick.Add([this] { ++clicks; }));
    return button;
  }
  std::vector<Subscription> subscriptions;
  int clicks = 0;
};

}  // namespace

TEST_F(ToolTips, AHoldShowsTheTooltip) {
  auto low = MakeButton(300, "\"text\": \"Cash buys parts\""), high = MakeButton(1700, "\"text\": \"Gold buys time\"");
  for (auto& button : {low, high}) {
    Input::TouchDown(0, button->rect.Position());
    Play(.8);
    const Ref<ToolTip> box = KovraButton::ToolTip();
    ASSERT_TRUE(box);
    ASSERT_TRUE(box->IsVisible());
    const float distance = box->rect.ToScreen()(box->rect.Rect().Center()).y - button->rect.Position().y;
    if (button == low) EXPECT_GT(distance, 50);
    else EXPECT_LT(distance, -50);
    Input::TouchUp(0);
    Play(.5);
    EXPECT_TRUE(box->IsVisible());
    EXPECT_EQ(clicks, 0);  // the hold doesn't count as a click
    EXPECT_EQ(button->rect.LocalScale().x, 1);
    button->rect.SetAnchoredPosition(button->rect.AnchoredPosition() + Vector2(0, 40));
    Frames(2);
    EXPECT_NEAR(box->rect.ToScreen()(box->rect.Rect().Center()).y - button->rect.Position().y, distance, .1f);
    Tap({20, 960});
    EXPECT_FALSE(box->IsVisible());
  }
  Tap(low->rect.Position());
  Play(.3);
  EXPECT_EQ(clicks, 1);
}

TEST_F(ToolTips, StayOnTheScreenNearItsEdges) {
  auto button = MakeButton(300, "\"text\": \"Cash buys parts\"");
  for (const float x : {60.f, 1020.f}) {
    button->rect.SetAnchoredPosition({x, 300});
    Input::TouchDown(0, {x, 300});
    Play(.8);
    const Ref<ToolTip> box = KovraButton::ToolTip();
    ASSERT_TRUE(box);
    ASSERT_TRUE(box->IsVisible());
    EXPECT_GE(box->rect.ToScreen()(box->rect.Rect().min).x, 0);
    EXPECT_LE(box->rect.ToScreen()(box->rect.Rect().max).x, 1080);
    Input::TouchUp(0);
    Tap({540, 960});
  }
}

TEST_F(ToolTips, ATapTogglesTheTooltip) {
  auto button = MakeButton(300, "\"text\": \"Cash\", \"showOnHeld\": false");
  auto other = MakeButton(900, "\"text\": \"Gold\", \"showOnHeld\": false");
  std::string tooltips;  // after each tap: b of the button, o of the other one, - none
  for (auto& pressed : {button, button, button, other, button}) {
    Tap(pressed->rect.Position());
    Play(.4);
    if (!KovraButton::ToolTip()->IsVisible()) tooltips += "-";
    else tooltips += KovraButton::ToolTip()->Button() == button ? "b" : "o";
  }
  EXPECT_EQ(tooltips, "b-bob");
  Input::KeyDown(Key::Down);
  Frames(2);
  EXPECT_FALSE(KovraButton::ToolTip()->IsVisible()) << "arrow keys close the tooltip";
}

TEST_F(ToolTips, ShowTheTextOfTheirButton) {
  const std::pair<const char*, const char*> tips[] = {
      {R"("text": "Cash buys parts")", "Cash buys parts"}, {R"("id": "Settings_Misc_Version", "textParam": "1.8")", "Version 1.8"}};
  for (auto& [tip, text] : tips) {
    const auto button = MakeButton(300, std::string(tip) + R"(, "showOnHeld": false)");
    Tap(button->rect.Position());
    Play(.4);
    EXPECT_THAT(Texts(KovraButton::ToolTip()->object), testing::Contains(text));
    button->object->Destroy();
  }
}

TEST_F(ToolTips, CloseWhenTheDeviceIsRotated) {  // since the button has moved
  auto button = MakeButton(300, "\"text\": \"Cash\", \"showOnHeld\": false");
  for (const auto& [width, height] : {std::pair(1920, 1080), {1080, 1920}}) {
    Tap(button->rect.Position());
    Play(.4);
    EXPECT_TRUE(KovraButton::ToolTip()->IsVisible());
    Screen::SetDeviceSize(width, height);
    Play(.4);
    EXPECT_FALSE(KovraButton::ToolTip()->IsVisible());
  }
}

TEST_F(ToolTips, ThereIsOneFloatingTextPerMessage) {
  const Ref<RectTransform> parent = &screens->Canvas()->rect;
  auto text = FloatingTextManager::Create("locked", "Locked", {500, 500}, parent);
  Play(.8);
  EXPECT_GT(text->rect.Position().y, 560);
  EXPECT_EQ(FloatingTextManager::Create("locked", "Other", {300, 800}, parent), text);
  EXPECT_EQ(Vector2(text->rect.Position()), Vector2(300, 800));
  EXPECT_EQ(text->object->Get<TextLabel>(Scope::Descendants)->Text(), "Locked");
  Play(3);
  EXPECT_FALSE(text);
  EXPECT_FALSE(FloatingTextManager::HasCreated("locked"));
}
TEST_F(ToolTips, FloatingTextsStayOnTheScreen) {
  for (const float x : {10.f, float(Screen::Width()) - 10}) {
    const auto text = FloatingTextManager::Create("edge", "Reach 400 points first", {x, 500}, &screens->Canvas()->rect);
    const Ref<TextLabel> label = text->object->Get<TextLabel>(Scope::Descendants);
    const float half = label->PreferredSize().x / 2 * screens->Canvas()->ScaleFactor(), middle = text->rect.Position().x;
    EXPECT_GT(middle - half, 0);
    EXPECT_LT(middle + half, Screen::Width());
  }
}
TEST_F(ToolTips, FloatingTextsDoNotAffectTheLayoutOfLists) {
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
