#pragma once
#include "data/dialogue/DConvoData.h"
#include "engine/core/NotBuilt.h"
#include "ui/framework/UIPopupBase.h"

// A character speaks to the player.
class ConversationPopup : public UIPopupBase {
 public:
  static engine::Ref<ConversationPopup> ShowConversationPopup(Row<DConvoData>, ClosedCallback) {
    return engine::NotBuilt("ConversationPopup::ShowConversationPopup");
  }
};
