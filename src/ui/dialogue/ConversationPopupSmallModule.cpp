#include "engine/core/Register.h"
#include "game/data/sheets/audio/sounds.h"
#include "ui/dialogue/ConversationPopupBaseModule.h"

namespace UI::Popups {

// The panel for short remarks: a small box with portrait and text.
class ConversationPopupSmallModule : public ConversationPopupBaseModule {
 public:
  void AnimateIn() override { Data_Audio::sounds().UIGameSmallDialogueOpen()->Play(); }
};

REGISTER(ConversationPopupSmallModule);

}  // namespace UI::Popups
