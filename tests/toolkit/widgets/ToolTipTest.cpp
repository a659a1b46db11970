#include "tests/toolkit/framework/Interface.h"
#include "toolkit/widgets/KovraButton.h"
using namespace engine;
using namespace world;

namespace {

struct ToolTips : BareInterface {
  Ref<KovraButton> MakeButton(float y, const std::string& tooltip) {  // tooltip: fields of the button's tooltipData, as JSON
    Templates::SetText(
        "test/button", R"({ "use": "widgets/button", "KovraButton": { "hasTooltip": true, "tooltipData": { )" + tooltip + " } } }");
    auto object = Templates::Make("test/button", screens->Canvas()->object);
    RectOf(object)->SetPlace({{0, 0}, {0, 0}, {.5f, .5f}, {540, y}, {400, 100}});
    auto button = object->Get<KovraButton>();
    subscriptions.push_back(button->onClick.Add([this] { ++clicks; }));
    return button;
  }
  static void Hold(KovraButton& button) {
    Input::TouchDown(0, button.rect.Position());
    Play(.8);
    Input::TouchUp(0);
    Play(.5);
  }
  static float HeightAbove(KovraButton& button) {  // pixels; of the tooltip's middle
    const RectTransform& box = KovraButton::ToolTip()->rect;
    return box.ToScreen()(box.Rect().Center()).y - button.rect.Position().y;
  }
  static constexpr Vector2 besideEverything{20, 960};  // pixels
  std::vector<Subscription> subscriptions;
  int clicks = 0;
};

}  // namespace

TEST_F(ToolTips, AHoldShowsTheTooltip) {
  const auto button = MakeButton(300, R"("text": "Cash buys parts")");
  Hold(*button);
  EXPECT_TRUE(KovraButton::ToolTip()->IsVisible());
  EXPECT_EQ(clicks, 0) << "the hold doesn't count as a click";
  EXPECT_EQ(button->rect.LocalScale().x, 1);
  Tap(besideEverything);
  EXPECT_FALSE(KovraButton::ToolTip()->IsVisible());
  Tap(button->rect.Position());
  Play(.3);
  EXPECT_EQ(clicks, 1);
}

TEST_F(ToolTips, LieBesideTheirButtonTowardsTheMiddle) {
  const auto low = MakeButton(300, R"("text": "Cash buys parts")"), high = MakeButton(1700, R"("text": "Gold buys time")");
  Hold(*low);
  EXPECT_GT(HeightAbove(*low), 50);
  Tap(besideEverything);
  Hold(*high);
  EXPECT_LT(HeightAbove(*high), -50);
}

TEST_F(ToolTips, FollowTheirButtonInAList) {
  const auto button = MakeButton(300, R"("text": "Cash buys parts")");
  Hold(*button);
  const float height = HeightAbove(*button);
  button->rect.SetAnchoredPosition(button->rect.AnchoredPosition() + Vector2(0, 40));
  Frames(2);
  EXPECT_NEAR(HeightAbove(*button), height, .1f);
}

TEST_F(ToolTips, StayOnTheScreenNearItsEdges) {
  auto button = MakeButton(300, R"("text": "Cash buys parts")");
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
  auto button = MakeButton(300, R"("text": "Cash", "showOnHeld": false)");
  auto other = MakeButton(900, R"("text": "Gold", "showOnHeld": false)");
  std::string tooltips;  // tooltip after each tap: b for `button`, o for `other`, - for none
  for (auto& pressed : {button, button, button, other, button}) {
    Tap(pressed->rect.Position());
    Play(.4);
    if (!KovraButton::ToolTip()->IsVisible()) tooltips += "-";
    else tooltips += KovraButton::ToolTip()->Button() == button ? "b" : "o";
  }
  EXPECT_EQ(tooltips, "b-bob");  // shown, hidden, shown, moved to the other button, moved back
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

TEST_F(ToolTips, CloseWhenTheDeviceIsRotated) {  // since a rotation moves the button
  auto button = MakeButton(300, R"("text": "Cash", "showOnHeld": false)");
  for (const auto& [width, height] : {std::pair(1920, 1080), {1080, 1920}}) {
    Tap(button->rect.Position());
    Play(.4);
    EXPECT_TRUE(KovraButton::ToolTip()->IsVisible());
    Screen::SetDeviceSize(width, height);
    Play(.4);
    EXPECT_FALSE(KovraButton::ToolTip()->IsVisible());
  }
}
