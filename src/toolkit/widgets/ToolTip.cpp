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

void ToolTip::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(toolTipText);
  FIELD(pointerUp);
  FIELD(pointerDown);
}

static std::string TooltipTextOf(const ToolTipData& data) {
  const Row<DCopy> row = data.id.empty() ? nullptr : Data_UI::Copy().Item(data.id);
  if (!row) return data.text;
  return data.textParam.empty() ? row->copy() : row->Vars(data.textParam);
}

void ToolTip::Setup(Ref<KovraButton> newButton, const ToolTipData& data) {
  // As a child of its button, the tooltip can be positioned relative to it.
  object->SetParent(newButton->object, KeptPose::Local);
  object->SetActive(false);
  rect.SetLocalPosition(Vector3(0));

  if (button && button != newButton) button->ResetTooktipVisibilityFlags();
  button = newButton;
  tooltipData = data;
  toolTipText->SetText(TooltipTextOf(data));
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

void ToolTip::Show() {
  Kill(tweenDelay);
  if (!button) return;
  object->SetActive(true);
  ResetLayout();
  if (tooltipData.customOffset) PositionByOffset(*tooltipData.customOffset);
  else PositionAtButton();
  MoveToCanvas();
  KeepOnScreen();
  buttonPosY = button->rect.Position().y;
  Tween::PunchScale(&rect, Vector3(.1f), .35f, {.vibrato = 0, .elasticity = .1f});
}

void ToolTip::Hide() {
  Kill(tweenDelay);
  object->SetActive(false);
}

void ToolTip::Close() {
  Hide();
  if (button) button->ResetTooktipVisibilityFlags();
}

void ToolTip::AtEnable() { DeviceScreen::ScreenDimensionsChanged.Add<&ToolTip::OnDimensionsChanged>(this); }
void ToolTip::AtDisable() { DeviceScreen::ScreenDimensionsChanged.Remove<&ToolTip::OnDimensionsChanged>(this); }

void ToolTip::EachFrame() {
  // KeyFocus turns Return into a touch, which closes the tooltip unless it presses the tooltip's own button.
  const bool isReturn = Input::IsPressed(Key::Return);
  if (Input::IsAnyPressed() && !isReturn) Close();
}

// ---- position

// Undoes what the last Show has changed, and sets the width. This determines the height, on which the position depends.
void ToolTip::ResetLayout() {
  constexpr float defaultWidth = 440;  // units
  Tween::KillAll(&rect);
  rect.SetLocalScale(1);
  UIExtension::SetWidth(&rect, tooltipData.customWidth.value_or(defaultWidth));
  for (auto& pointer : {pointerUp, pointerDown}) UIExtension::SetX(pointer, 0);
  LayOutAll(rect);
}

// Places the tooltip above or below the button, where the screen has more room.
void ToolTip::PositionAtButton() {
  constexpr float gap = 20;  // units between tooltip and button
  const bool isBelow = button->rect.Position().y > UIScreenManager::Instance()->Canvas()->Pixels().y / 2;
  const float buttonEdge = isBelow ? 0 : 1;  // share of the button's height, from its lower edge
  const float tooltipEdge = 1 - buttonEdge;  // share of the tooltip's height
  rect.SetPlace({.anchorMin = {.5f, buttonEdge},
      .anchorMax = {.5f, buttonEdge},
      .pivot = {.5f, tooltipEdge},
      .position = {0, isBelow ? -gap : gap},
      .size = rect.SizeDelta()});
  UIExtension::SetVisible(pointerUp, isBelow);
  UIExtension::SetVisible(pointerDown, !isBelow);
}

// Places the tooltip at this distance from the button's position. It has no arrow if it is neither above nor below the button.
void ToolTip::PositionByOffset(Vector2 offset) {
  const bool isBelow = offset.y < 0;
  const bool isAbove = offset.y > 0;
  const Vector2 buttonPosition(button->rect.Position());
  rect.SetPivot({.5f, isBelow ? 1.f : 0.f});
  rect.SetPosition(Vector3(buttonPosition + offset * UIScreenManager::Instance()->Canvas()->ScaleFactor(), 0));
  UIExtension::SetVisible(pointerUp, isBelow);
  UIExtension::SetVisible(pointerDown, isAbove);
  for (auto& pointer : {pointerUp, pointerDown}) pointer->SetPosition({buttonPosition.x, pointer->Position().y, 0});
}

// Draws the tooltip in front of everything else, at the same position.
void ToolTip::MoveToCanvas() {
  LayOutAll(rect);
  object->SetParent(UIScreenManager::Instance()->Canvas()->object);
  object->SetAsLastSibling();
}

// Shifts the tooltip onto the screen; its arrow stays at the button. The tooltip is a child of the canvas here, so x is 0 in the
// middle of the screen.
void ToolTip::KeepOnScreen() {
  constexpr float margin = 16;  // minimum distance to the screen's edge in units
  const float maxX = rect.ParentRect()->Width() / 2 - margin;
  const float left = rect.LocalPosition().x + rect.Rect().min.x;
  const float right = left + rect.Width();
  float shift = 0;
  if (left < -maxX) shift = -maxX - left;
  else if (right > maxX) shift = maxX - right;
  rect.SetLocalPosition(rect.LocalPosition() + Vector3(shift, 0, 0));
  for (auto& pointer : {pointerUp, pointerDown}) UIExtension::SetXRelative(pointer, -shift);
}

// Follows the button when its list scrolls. Only vertical lists have buttons with tooltips, so x stays the same.
void ToolTip::AfterFrame() {
  if (!button) return Hide();
  const float y = button->rect.Position().y;
  if (y != buttonPosY) rect.SetPosition(rect.Position() + Vector3(0, y - buttonPosY, 0));
  buttonPosY = y;
}
