#pragma once
#include "engine/interface/Graphics.h"
#include "ui/dialogue/ConversationPopup.h"

namespace UI {

// The dialogue beside the results of a race. It belongs to a tutorial, a mission, a series, an event or the training.
struct RaceEndDialogue {
  engine::Ref<Popups::ConversationPopup> popup;  // null without a dialogue
  bool mustRetry = false;                        // the player has lost a race that has to be won
};

struct RaceEndDialogueOptions {
  bool hasVictoryTitle = false;  // the results are titled "Victory"; a second place is a win with another title
  // Dialogues of tutorials point at one of these buttons.
  engine::Ref<engine::RectTransform> continueButton;
  engine::Ref<engine::RectTransform> retryButton;
  UIPopupBase::ClosedCallback onClosed;
};
// Some dialogues open at once. Those that follow the results stay inactive until UIPopupManager::ActivatePopup is called. Also
// advances the tutorial of takedown challenges.
RaceEndDialogue CreateRaceEndDialogue(const RaceEndDialogueOptions& options);

}  // namespace UI
