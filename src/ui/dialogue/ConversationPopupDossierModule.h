#pragma once
#include <string>
#include <vector>
#include "engine/animation/Sequence.h"
#include "ui/dialogue/ConversationPopupBaseModule.h"

namespace UI::Popups {

// A dossier on a character: a card with labelled facts, revealed one by one. Most dossiers are texts of the sheet DossierCopy.
// Dialogue that is marked isBasic has a fixed dossier instead, on Brakmor, the player's first opponent.
class ConversationPopupDossierModule : public ConversationPopupBaseModule {
 public:
  void AnimateIn() override;
  void AnimateIn_Short() override { AnimateIn(); }
  void AtDestruction() override;
  void Declare(engine::Declaration& d) override;

 protected:
  void Initialize() override;

 private:
  void ShowDossier(const std::string& dossierId);
  void ShowDossierOfBrakmor();
  void SetThreat(const std::string& text, engine::Color color);
  void AddFact(const std::string& title, const std::string& value);
  void RevealButton();

  std::vector<engine::Ref<engine::SceneObject>> facts;  // the visible facts, from top to bottom
  engine::Ref<engine::Sequence> revealSequence;

  // ---- set by the template
  engine::Ref<engine::Image> glow;  // behind the portrait, in the colour of the threat
  engine::Ref<engine::TextLabel> date;
  engine::Ref<engine::TextLabel> threat;  // the heading of threatValue
  engine::Ref<engine::TextLabel> threatValue;
  engine::Ref<engine::Image> threatBackground;
  engine::Ref<engine::SceneObject> fact;           // invisible; AddFact copies it
  engine::Ref<engine::TextLabel> endTransmission;  // last line of the dossier
  engine::Ref<KovraButton> nextButton;
};

}  // namespace UI::Popups
