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
  struct Alignment {             // layout for a speaker at one side
    int layoutLeftPadding = 0;   // units
    int layoutRightPadding = 0;  // units
    // Placement of the portrait: anchors as fractions of the panel, and the offset from them in units
    engine::Vector2 characterAnchorMin{0};
    engine::Vector2 characterAnchorMax{0};
    engine::Vector2 characterAnchorPosition{0};
    std::string characterImageContext;  // see StoryCharacterImage::SetOffsetContext
    void Declare(engine::Declaration& d);
  };

  // Moves the panel to one of its places, with an offset in units. Only in portrait, since it has a single place in landscape.
  void SetAnchorAlignment(AnchorAlignment anchor, engine::Vector2 positionOffset = engine::Vector2(0));
  std::string GetNextButtonCopy() const { return line.ButtonCopy(); }  // "" if the line defines no button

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
  void Apply(const Alignment& alignment);
  std::string ButtonCopy() const;  // the text that the button shows, according to ButtonRule; "": no button
  static bool CanPlayEvent();

  engine::Ref<KovraButton> m_PlayEventButton;
  engine::Ref<engine::VerticalLayout> m_LayoutRoot;
  engine::Ref<engine::RectTransform> m_StoryCharacterContainer;
  Alignment m_TextLeftAlignment;   // despite its name: the speaker is at the left
  Alignment m_TextRightAlignment;  // despite its name: the speaker is at the right
  AnchorAlignment mAnchorAlignment = AnchorAlignment::None;
  bool isSpeakerRight = false;
  bool mShouldShowButton = true;
};

}  // namespace UI::Popups
