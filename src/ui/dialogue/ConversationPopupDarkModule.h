#pragma once
#include <string>
#include "ui/dialogue/ConversationRevealModule.h"

namespace UI::Popups {

// The dark panel of story dialogue, with a portrait beside the text. The portrait changes sides with each line, also for the same
// speaker, so that the player notices the new text.
class ConversationPopupDarkModule : public ConversationRevealModule {
 public:
  // Possible places of the panel: the children of "AnchorProxies" in the template. None: the template's own place, which Reposition
  // can move. Those that end in "Land" are for landscape, and have no effect.
  ENUM_IN_CLASS(AnchorAlignment, None, Default, Center, Top, DefaultLand, CenterLand, TopLand, FtueRaceLand)
  // Moves the panel to one of its places, with an offset in units. Only in portrait, since it has a single place in landscape.
  void SetAnchorAlignment(AnchorAlignment anchor, engine::Vector2 positionOffset = engine::Vector2(0));

  std::string GetNextButtonCopy() const { return line.ButtonCopy(); }  // the text that the line defines for the button; may be ""

  void Reposition(engine::Vector2 offset) override;
  void AnimateIn() override;
  void AnimateIn_Short() override;
  void OnPlayEventButtonPressed();  // opens the event that has just been unlocked
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  engine::Vector2 CalculateSizeWithCurrentAnchors();
  void SetShouldShowButton(bool to) { mShouldShowButton = to; }  // false: no button, whatever ButtonRule says

 protected:
  void Initialize() override;
  void RevealButton() override;

 private:
  // ---- the side of the speaker
  struct Alignment {             // a layout, set by the template
    int layoutLeftPadding = 0;   // space beside the text, in units
    int layoutRightPadding = 0;  // units
    // Placement of the portrait in the panel, see engine::Placement
    engine::Vector2 characterAnchorMin{0};
    engine::Vector2 characterAnchorMax{0};
    engine::Vector2 characterAnchorPosition{0};
    std::string characterImageContext;  // see StoryCharacterImage::SetOffsetContext
    void Declare(engine::Declaration& d);
  };
  void Apply(const Alignment& alignment);

  engine::Ref<engine::VerticalLayout> m_LayoutRoot;
  engine::Ref<engine::RectTransform> m_StoryCharacterContainer;
  Alignment m_TextLeftAlignment;   // despite its name: the speaker is at the left
  Alignment m_TextRightAlignment;  // despite its name: the speaker is at the right
  bool isSpeakerRight = false;

  // ---- buttons
  std::string ShownButtonCopy() const;  // GetNextButtonCopy, adapted to the popup's ButtonRule; "": no button
  void ShowPlayEventButton();

  engine::Ref<KovraButton> m_PlayEventButton;
  bool mShouldShowButton = true;

  // ---- the panel's place
  AnchorAlignment mAnchorAlignment = AnchorAlignment::None;
};

}  // namespace UI::Popups
