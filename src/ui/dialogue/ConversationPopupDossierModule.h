#pragma once
#include "engine/animation/Tween.h"
#include "ui/dialogue/ConversationPopupBaseModule.h"

namespace UI::Popups {

// A file on somebody: a card with labelled facts, line by line. The plain one introduces the man whom all this is about.
class ConversationPopupDossierModule : public ConversationPopupBaseModule {
 public:
  void AnimateIn() override;
  void AnimateIn_Short() override { AnimateIn(); }
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void Initialize() override;

 private:
  void AddFact(const std::string& title, const std::string& value);
  void ShowFile(const std::string& whose);
  void ShowIntroduction();
  void RevealButton();
  void SetThreat(const std::string& text, engine::Colour colour);

  engine::Ref<engine::SceneObject> fact;  // from which the lines are copied
  std::vector<engine::Ref<engine::SceneObject>> facts;
  engine::Ref<engine::TextLabel> date, threat, threatValue, endTransmission;
  engine::Ref<engine::Image> glow, threatBackground;  // glow: behind the portrait, in the colour of the threat
  engine::Ref<KovraButton> nextButton;
  engine::Ref<engine::Sequence> reveal;
};

}  // namespace UI::Popups
