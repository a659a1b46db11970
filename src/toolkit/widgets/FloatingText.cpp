/*
 * Creates short messages that rise and fade, and keeps a list of them by id. Create either
 * restarts the message with the same id or loads a new one; both ways lead through Reset, which
 * places the message, keeps it on the screen and starts the sequence. End destroys the message
 * when the sequence completes or Hide is called, and its entry leaves the list at the next
 * HasCreated.
 */
#include "toolkit/widgets/FloatingText.h"
#include "engine/core/Declaration.h"
#include "engine/core/Register.h"
#include "engine/window/Screen.h"
#include "toolkit/assets/Assets.h"

using namespace engine;

REGISTER(FloatingText);

static constexpr float fadeDuration = .5f;  // s

void FloatingText::Declare(Declaration& d) {
  Component::Declare(d);
  FIELD(label);
  FIELD(moveDefinition);
}

void FloatingText::Show(const std::string& id, const std::string& text, Vector2 position) {
  _id = id;
  _initialPosition = position;
  label->SetText(text);
  rect.SetLocalScale(1);
  Reset();
}

void FloatingText::Reset(Vector2 updatedPosition) {
  Kill(_sequence);
  label->SetAlpha(0);
  rect.SetPosition(Vector3(updatedPosition, 0));
  // The position has to be final before Animate, which computes the target height from it.
  KeepOnScreen();
  Animate();
}

// Moves the message sideways if it would extend beyond the screen.
void FloatingText::KeepOnScreen() {
  constexpr float margin = 16;  // units
  // Subtracting the transformed origin leaves only the scale. At 2 pixels per unit, a text of 300
  // units needs (150 + 16) * 2 = 332 pixels on each side, so on a screen of 1080 pixels x stays
  // between 332 and 748.
  const float toPixels = rect.ToScreen()(Vector2(1, 0)).x - rect.ToScreen()(Vector2(0)).x;
  const float textWidth = std::min(label->PreferredSize().x, rect.Width());
  const float halfWidth = (textWidth / 2 + margin) * toPixels;
  const float screenWidth = float(Screen::Width());
  // Also ensures that the lower bound of the clamp below is less than the upper one.
  if (halfWidth * 2 >= screenWidth) return;  // a text as wide as the screen stays where it is
  const Vector3 position = rect.Position();
  rect.SetPosition({std::clamp(position.x, halfWidth, screenWidth - halfWidth), position.y, position.z});
}

void FloatingText::Animate() {
  _sequence = Sequence::Create();
  _sequence->Append(Tween::Fade(label, 1, fadeDuration));
  _sequence->Join(
      Tween::AnchorMoveY(&rect, rect.AnchoredPosition().y + DISTANCE, moveDefinition.duration)->SetEase(moveDefinition.curve));
  // Ends together with the movement: if that takes 2 s, the text fades out from 1.5 s on. A
  // movement shorter than 1 s would make both fades overlap.
  _sequence->Join(Tween::Fade(label, 0, fadeDuration)->SetDelay(moveDefinition.duration - fadeDuration));
  _sequence->OnComplete(To<&FloatingText::End>(this));
}

void FloatingText::Hide() {
  Kill(_sequence);
  End();
}
void FloatingText::End() {
  // Listeners are told first, while the object still exists.
  OnDestroyed(this);
  object->Destroy();
}

// ---- the manager

Static<std::vector<Ref<FloatingText>>> FloatingTextManager::_items;

Ref<FloatingText> FloatingTextManager::HasCreated(const std::string& id) {
  std::erase_if(_items, [](auto& item) { return !item; });  // removes texts that were destroyed together with their screen
  const auto found = std::ranges::find_if(_items, [&](auto& item) { return item->id() == id; });
  return found == _items.end() ? nullptr : *found;
}

Ref<FloatingText> FloatingTextManager::Create(
    const std::string& id, const std::string& text, Vector2 position, Ref<RectTransform> parent) {
  if (Ref<FloatingText> existing = HasCreated(id)) {
    existing->Reset(position);
    return existing;
  }
  const Ref<FloatingText> floatingText = Assets::LoadAndInstantiate<FloatingText>("widgets/FloatingText", parent->object);
  if (!floatingText) return nullptr;
  floatingText->Show(id, text, position);
  _items.push_back(floatingText);
  return floatingText;
}
