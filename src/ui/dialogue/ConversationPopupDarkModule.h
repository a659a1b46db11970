#pragma once
#include <string>
#include "ui/dialogue/ConversationRevealModule.h"

namespace UI::Popups {

// The panel for story dialogue. With each line, the speaker appears at the other side.
class ConversationPopupDarkModule : public ConversationRevealModule {
 public:
  ENUM_IN_CLASS(AnchorAlignment, None, Default, Center, Top, DefaultLand, CenterLand, TopLand, FtueRaceLand)
  struct Alignment {             // layout for a speaker at one side
    int layoutLeftPadding = 0;   // units
    int layoutRightPadding = 0;  // units
    engine::Vector2 characterAnchorMin{0};
    engine::Vector2 characterAnchorMax{0};
    engine::Vector2 characterAnchorPosition{0};
    std::string characterImageContext;  // see StoryCharacterImage::SetOffsetContext
    void Declare(engine::Declaration& d);
  };

  // Anchors the panel like the child of "AnchorProxies" with that name. No-op in landscape, where the panel has a single position.
  void SetAnchorAlignment(AnchorAlignment anchor, engine::Vector2 positionOffset = engine::Vector2(0));
  engine::Vector2 CalculateSizeWithCurrentAnchors();
  std::string GetNextButtonCopy() const { return line.ButtonCopy(); }
  void SetShouldShowButton(bool to) { mShouldShowButton = to; }

  void Reposition(engine::Vector2 offset) override;
  void AnimateIn() override;
  void AnimateIn_Short() override;
  void OnPlayEventButtonPressed();  // opens the event that has just been unlocked
  void Declare(engine::Declaration& d) override;

 protected:
  void Initialize() override;
  void RevealButton() override;

 private:
  void Apply(const Alignment& alignment);
  std::string ButtonCopy() const;
  static bool CanPlayEvent();

  engine::Ref<KovraButton> m_PlayEventButton;
  engine::Ref<engine::VerticalLayout> m_LayoutRoot;
  engine::Ref<engine::RectTransform> m_StoryCharacterContainer;
  Alignment m_TextLeftAlignment;   // for a speaker at the left
  Alignment m_TextRightAlignment;  // for a speaker at the right
  AnchorAlignment mAnchorAlignment = AnchorAlignment::None;
  bool isSpeakerRight = false;
  bool mShouldShowButton = true;
};

}  // namespace UI::Popups
