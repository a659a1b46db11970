#pragma once
#include "engine/interface/Graphics.h"
#include "ui/dialogue/ConversationPopup.h"

namespace UI {

// The dialogue beside the results of a race. It belongs to a tutorial, a mission, a series or the training.
struct RaceEndDialogue {
  engine::Ref<Popups::ConversationPopup> popup;  // null without a dialogue
  bool mustRetry = false;                        // the player has to drive again, and can't leave the results
};

struct RaceEndDialogueOptions {
  bool hasVictoryTitle = false;  // the results are titled "Victory"; false also for a second place, although it counts as a win
  // Dialogues of tutorials point at one of these buttons.
  engine::Ref<engine::RectTransform> continueButton;
  engine::Ref<engine::RectTransform> retryButton;
  UIPopupBase::ClosedCallback onClosed;  // not called for dialogues that open at once, see CreateRaceEndDialogue
};

// Creates the dialogue for the race that has just ended.
//   Versus tutorials, training, comments of a series' character: the dialogue opens at once.
//   All others: it stays inactive until UIPopupManager::ActivatePopup is called, so that the results can appear first.
// Also advances the tutorial of takedown challenges, for which the race counts even if the player has lost.
RaceEndDialogue CreateRaceEndDialogue(const RaceEndDialogueOptions& options);

}  // namespace UI
