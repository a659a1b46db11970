#pragma once
#include <string>
#include <vector>
#include "engine/animation/Sequence.h"
#include "engine/core/Event.h"
#include "engine/core/Static.h"
#include "engine/interface/Graphics.h"
#include "toolkit/framework/AnimationDefinition.h"

// A short message that rises from where the player has tapped, and fades out, such as "Not enough gold".
class FloatingText : public engine::RectPart {
 public:
  static constexpr float DISTANCE = 140;  // how far the message rises, in units
  // Positions are in pixels.
  void Show(const std::string& id, const std::string& text, engine::Vector2 position);  // id: see FloatingTextManager
  void Reset(engine::Vector2 updatedPosition);  // lets the message rise again from this position
  void Reset() { Reset(_initialPosition); }
  void Hide();  // destroys the text at once, without an animation
  const std::string& id() const { return _id; }
  engine::Event<engine::Ref<FloatingText>> OnDestroyed;
  void Declare(engine::Declaration& d) override;

 private:
  void KeepOnScreen();
  void Animate();
  void End();
  engine::Ref<engine::TextLabel> label;
  AnimationDefinition moveDefinition = AnimationDefinition::Get("floatingText");
  std::string _id;
  engine::Vector2 _initialPosition{0};  // pixels
  engine::Ref<engine::Sequence> _sequence;
};

// Keeps one floating text per message: another tap restarts it.
class FloatingTextManager {
 public:
  // position: in pixels. If a message with that id is still visible, it appears again at the new position, with its old text.
  static engine::Ref<FloatingText> Create(
      const std::string& id, const std::string& text, engine::Vector2 position, engine::Ref<engine::RectTransform> parent);
  // Returns the visible message with that id, or null.
  static engine::Ref<FloatingText> HasCreated(const std::string& id);

 private:
  static engine::Static<std::vector<engine::Ref<FloatingText>>> _items;
};
