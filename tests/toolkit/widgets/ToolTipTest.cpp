/*
 * Holds and taps buttons that have a tooltip, and checks when it appears, what it says, where it
 * lies and what closes it. Each test makes its buttons from JSON, touches them through Input and
 * lets time pass until the tooltip has reacted. The tooltip is reached through a static function
 * of KovraButton, so the helpers ask it which button it belongs to. Clicks are counted separately,
 * to tell a hold from a tap.
 */
#include "tests/toolkit/framework/Interface.h"
#include "toolkit/widgets/KovraButton.h"

using namespace engine;
using namespace world;

namespace {

// Positions are in pixels, from the bottom left.
struct ToolTips : BareInterface {
  // Near the left edge at half the height, so a tap here misses the buttons at heights 300 and
  // 1700.
  static constexpr Vector2 besideEverything{20, middle.y};
  static constexpr const char* shownByHold = R"("text": "Cash buys parts")";
  static constexpr const char* shownByTap = R"("text": "Cash buys parts", "showOnHeld": false)";

  // tooltipData: fields of the button's ToolTipData, as JSON
  Ref<KovraButton> MakeButton(float y, const std::string& tooltipData) {
    // The three braces left open before tooltipData are closed after it, so callers pass bare
    // fields without braces.
    Templates::SetText("test/button",
        R"({ "use": "widgets/button", "KovraButton": { "hasTooltip": true, "tooltipData": { )" + tooltipData + " } } }");
    const Ref<KovraButton> button = Templates::Make("test/button", screens->Canvas()->object)->Get<KovraButton>();
    // With both anchors in the bottom left corner, the position counts from there, like the pixels
    // of a touch.
    button->rect.SetPlace({.anchorMin = {0, 0}, .anchorMax = {0, 0}, .position = {middle.x, y}, .size = {400, 100}});
    // All buttons of a test add to the same counter.
    subscriptions.push_back(button->onClick.Add([this] { ++clicks; }));
    return button;
  }
  // Lifts the finger before it returns, so the tests that follow look at a tooltip that outlasts
  // the touch.
  static void Hold(const KovraButton& button) {
    Input::TouchDown(0, button.rect.Position());
    Play(.8);  // the tooltip appears after .5 s
    Input::TouchUp(0);
    Play(.5);
  }
  void TapButton(const KovraButton& button) {
    Tap(button.rect.Position());
    Play(.4);
  }

  // Returns the button whose tooltip is visible, or null.
  static Ref<KovraButton> ButtonWithTooltip() {
    // A hidden tooltip gives null, just as a missing one does, so EXPECT_FALSE on the result
    // covers both.
    const Ref<ToolTip> tooltip = KovraButton::ToolTip();
    return tooltip && tooltip->IsVisible() ? tooltip->Button() : nullptr;
  }
  // Call this only once a tooltip exists, since the pointer isn't checked here. The corners are
  // converted from the tooltip's own space to pixels, to be comparable with the screen's size.
  static Box TooltipBox() {
    const RectTransform& rect = KovraButton::ToolTip()->rect;
    return {rect.ToScreen()(rect.Rect().min), rect.ToScreen()(rect.Rect().max)};
  }
  // Negative if the centre of the tooltip is below the button.
  static float HeightAbove(const KovraButton& button) { return TooltipBox().Center().y - button.rect.Position().y; }

  int clicks = 0;
  std::vector<Subscription> subscriptions;
};

}  // namespace

// ---- appearing and closing

TEST_F(ToolTips, AppearAfterAHoldWhichIsNoClick) {
  const Ref<KovraButton> button = MakeButton(300, shownByHold);
  Hold(*button);
  EXPECT_EQ(ButtonWithTooltip(), button);
  EXPECT_EQ(clicks, 0);
  EXPECT_EQ(button->rect.LocalScale().x, 1) << "the button should look released";
}

TEST_F(ToolTips, CloseAtTheNextTapAndLeaveTheButtonUsable) {
  const Ref<KovraButton> button = MakeButton(300, shownByHold);
  Hold(*button);
  Tap(besideEverything);
  EXPECT_FALSE(ButtonWithTooltip());
  TapButton(*button);
  // Exactly 1: the hold added no click, and the tap after closing wasn't swallowed.
  EXPECT_EQ(clicks, 1);
}

TEST_F(ToolTips, ATapTogglesTheTooltip) {
  const Ref<KovraButton> button = MakeButton(300, shownByTap);
  TapButton(*button);
  EXPECT_EQ(ButtonWithTooltip(), button);
  TapButton(*button);
  EXPECT_FALSE(ButtonWithTooltip());
  // A third tap shows that closing by a tap doesn't keep the tooltip from opening again.
  TapButton(*button);
  EXPECT_EQ(ButtonWithTooltip(), button);
}

TEST_F(ToolTips, ATapOnAnotherButtonMovesTheTooltip) {
  const Ref<KovraButton> first = MakeButton(300, shownByTap);
  const Ref<KovraButton> second = MakeButton(900, shownByTap);
  // One tap is enough for each move, with none in between to close the tooltip. The return to the
  // first button shows that it still works after losing the tooltip.
  for (const Ref<KovraButton>& button : {first, second, first}) {
    TapButton(*button);
    EXPECT_EQ(ButtonWithTooltip(), button);
  }
}

TEST_F(ToolTips, ArrowKeysCloseTheTooltip) {
  TapButton(*MakeButton(300, shownByTap));
  // Without this check, the test would also pass if the tooltip had never appeared.
  EXPECT_TRUE(ButtonWithTooltip());
  Input::KeyDown(Key::Down);
  Frames(2);
  EXPECT_FALSE(ButtonWithTooltip());
}

TEST_F(ToolTips, CloseWhenTheDeviceIsRotated) {  // since a rotation moves the button
  const Ref<KovraButton> button = MakeButton(300, shownByTap);
  // Turns the screen to landscape and back, so both directions are covered. The tooltip has to be
  // opened anew for each.
  for (const Vector2& newScreen : {landscapeScreen, portraitScreen}) {
    TapButton(*button);
    EXPECT_TRUE(ButtonWithTooltip());
    ResizeScreen(newScreen);
    Play(.4);
    EXPECT_FALSE(ButtonWithTooltip());
  }
}

// ---- text

TEST_F(ToolTips, ShowTheirOwnText) {
  Hold(*MakeButton(300, R"("text": "Gold buys time")"));
  EXPECT_THAT(Texts(KovraButton::ToolTip()->object), testing::ElementsAre("Gold buys time"));
}

TEST_F(ToolTips, ShowATranslatedTextWithAValue) {
  Hold(*MakeButton(300, R"("id": "Settings_Misc_Version", "textParam": "1.8")"));
  EXPECT_THAT(Texts(KovraButton::ToolTip()->object), testing::ElementsAre("Version 1.8"));
}

// ---- position

TEST_F(ToolTips, LieBesideTheirButtonTowardsTheMiddle) {
  const Ref<KovraButton> low = MakeButton(300, shownByHold);
  const Ref<KovraButton> high = MakeButton(1700, shownByHold);
  Hold(*low);
  // The button is 100 high, so a distance over 50 puts the centre of the tooltip beyond the
  // button's edge.
  EXPECT_GT(HeightAbove(*low), 50);
  Tap(besideEverything);
  Hold(*high);
  EXPECT_LT(HeightAbove(*high), -50);
}

TEST_F(ToolTips, FollowTheirButtonInAList) {
  const Ref<KovraButton> button = MakeButton(300, shownByHold);
  Hold(*button);
  const float height = HeightAbove(*button);
  button->rect.SetAnchoredPosition(button->rect.AnchoredPosition() + Vector2(0, 40));
  Frames(2);
  // The height is relative to the button, so it stays equal only if the tooltip also moved up by
  // 40. A tooltip left behind would be 40 lower.
  EXPECT_NEAR(HeightAbove(*button), height, .1f);
}

TEST_F(ToolTips, StayOnTheScreenNearItsEdges) {
  const Ref<KovraButton> button = MakeButton(300, shownByHold);
  // At 60 pixels from an edge, a tooltip centred on this point would be cut off if it were wider
  // than 120.
  for (const float x : {60.f, portraitScreen.x - 60}) {
    button->rect.SetAnchoredPosition({x, 300});
    Hold(*button);
    // Stops the test here if there is no tooltip, because TooltipBox() would then follow a null
    // pointer.
    ASSERT_EQ(ButtonWithTooltip(), button);
    EXPECT_GE(TooltipBox().min.x, 0);
    EXPECT_LE(TooltipBox().max.x, portraitScreen.x);
    Tap(besideEverything);
  }
}
