#include "toolkit/widgets/ToolTip.h"
#include "core/extensions/SceneExtensions.h"
#include "engine/core/Register.h"
#include "engine/input/Input.h"
#include "game/data/sheets/ui/Copy.h"
#include "toolkit/framework/UIExtension.h"
#include "toolkit/framework/UIScreenManager.h"
#include "toolkit/widgets/KovraButton.h"
#include "toolkit/widgets/TranslationElement.h"

using namespace engine;
using Kovra::DeviceScreen;

REGISTER(ToolTip);

static constexpr float defaultWidth = 440;  // units
static constexpr float gap = 20;            // units between tooltip and button
static constexpr float margin = 16;         // minimum distance to the screen's edge in units

void ToolTip::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(toolTipText);
  FIELD(pointerUp);
  FIELD(pointerDown);
}

void ToolTip::Setup(Ref<KovraButton> newButton, const ToolTipData& data) {
  if (button && button != newButton) button->ResetTooktipVisibilityFlags();
  button = newButton;
  tooltipData = data;
  const Row<DCopy> row = data.id.empty() ? nullptr : Data_UI::Copy().Item(data.id);
  std::string text = data.text;
  if (row) text = data.textParam.empty() ? row->copy() : row->Vars(data.textParam);
  toolTipText->SetText(text);
}

void ToolTip::SetTextParam(const std::vector<std::string>& textParams) {
  const Ref<TranslationElement> element = SceneObjectExtensions::GetOrAddComponent<TranslationElement>(toolTipText->object);
  element->SetTranslationID(tooltipData.id);
  element->SetParams(/*startIndex=*/0, textParams);
}

// ---- showing and hiding

void ToolTip::ShowWithDelay(float delay) {
  Kill(tweenDelay);
  tweenDelay = Tween::Delay(delay, To<&ToolTip::Show>(this))->SetUnscaled();
}

// Places the tooltip as a child of its button, whose position is then known, and moves it to the canvas, in front of everything
// else.
void ToolTip::Show() {
  Kill(tweenDelay);
  if (!button) return;
  Tween::KillAll(&rect);
  object->SetActive(true);
  rect.SetLocalScale(1);
  UIExtension::SetWidth(&rect, tooltipData.customWidth != 0 ? tooltipData.customWidth : defaultWidth);
  for (auto& pointer : {pointerUp, pointerDown}) UIExtension::SetX(pointer, 0);
  LayOutAll(rect);  // the width determines the height, on which the position depends
  if (tooltipData.customOffset != Vector2(0)) PositionByOffset();
  else PositionAtButton();
  LayOutAll(rect);
  Tween::PunchScale(&rect, Vector3(.1f), .35f, {.vibrato = 0, .elasticity = .1f});
  object->SetParent(UIScreenManager::Instance()->Canvas()->object);
  object->SetAsLastSibling();
  KeepOnScreen();
  buttonPosY = button->rect.Position().y;
}

void ToolTip::Hide() {
  Kill(tweenDelay);
  object->SetActive(false);
}
void ToolTip::HideAndReturn() {
  Hide();
  if (button) object->SetParent(button->object, KeptPose::Local);
}

void ToolTip::Close() {
  const Ref<KovraButton> lastButton = button;
  HideAndReturn();
  if (lastButton) lastButton->ResetTooktipVisibilityFlags();
}

void ToolTip::AtEnable() { DeviceScreen::ScreenDimensionsChanged.Add<&ToolTip::OnDimensionsChanged>(this); }
void ToolTip::AtDisable() { DeviceScreen::ScreenDimensionsChanged.Remove<&ToolTip::OnDimensionsChanged>(this); }

// ---- position

// Places the tooltip above or below the button, where the screen has more room. It is still a child of the button here.
void ToolTip::PositionAtButton() {
  const bool below = button->rect.Position().y > UIScreenManager::Instance()->Canvas()->Pixels().y / 2;
  const float edge = below ? 0.f : 1.f;
  rect.SetPlace({.anchorMin = {.5f, edge},
      .anchorMax = {.5f, edge},
      .pivot = {.5f, 1 - edge},
      .position = {0, below ? -gap : gap},
      .size = rect.SizeDelta()});
  UIExtension::SetVisible(pointerUp, below);
  UIExtension::SetVisible(pointerDown, !below);
}

void ToolTip::PositionByOffset() {
  const Vector2 offset = tooltipData.customOffset;
  rect.SetPivot({.5f, offset.y < 0 ? 1.f : 0.f});
  const Vector3 buttonPosition = button->rect.Position();
  rect.SetPosition(Vector3(Vector2(buttonPosition) + offset * UIScreenManager::Instance()->Canvas()->ScaleFactor(), 0));
  UIExtension::SetVisible(pointerUp, offset.y < 0);
  UIExtension::SetVisible(pointerDown, offset.y > 0);
  if (offset.y == 0) return;
  const Ref<RectTransform> pointer = offset.y < 0 ? pointerUp : pointerDown;
  pointer->SetPosition({buttonPosition.x, pointer->Position().y, 0});
}

// Shifts the tooltip onto the screen; its arrow stays at the button.
void ToolTip::KeepOnScreen() {
  const float maxX = rect.ParentRect()->Width() / 2 - margin;
  const float left = rect.LocalPosition().x + rect.Rect().min.x;
  const float right = left + rect.Width();
  const float shift = left < -maxX ? -maxX - left : std::min(maxX - right, 0.f);
  rect.SetLocalPosition(rect.LocalPosition() + Vector3(shift, 0, 0));
  for (auto& pointer : {pointerUp, pointerDown}) UIExtension::SetXRelative(pointer, -shift);
}

void ToolTip::EachFrame() {
  // KeyFocus turns Return into a touch, which closes the tooltip unless it presses the tooltip's own button.
  const bool isReturn = Input::IsPressed(Key::Return);
  if (Input::IsAnyPressed() && !isReturn) Close();
}

// Follows the button when its list scrolls. Only vertical lists have buttons with tooltips, so x stays the same.
void ToolTip::AfterFrame() {
  if (!button) return Hide();
  const float y = button->rect.Position().y;
  const float moved = y - buttonPosY;
  buttonPosY = y;
  if (moved != 0) rect.SetPosition(rect.Position() + Vector3(0, moved, 0));
}
