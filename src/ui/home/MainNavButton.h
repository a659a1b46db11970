#pragma once
#include <string>
#include "engine/interface/Graphics.h"
#include "toolkit/framework/HomeHistoryTag.h"

// The button of a tab in the main navigation. While it is selected, it is larger, lifts its icon and shows its name.
class MainNavButton : public engine::RectPart {
 public:
  static constexpr float animDuration = .25f;  // s
  void SelectItem();                           // animated
  void DeselectItem();                         // animated
  void SetDimensions();                        // resets it to its unselected size, without animation
  void Press();                                // opens its tab

  void AtCreation() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  void SetElementOffset();  // moves icon and name aside on very long screens, for a bar that extends into the corners

 private:
  void AnimateToState();  // animates the change between selected and unselected
  void TweenBGColor();
  engine::Vector2 UnselectedSize() const;

  bool selected = false;
  engine::Ref<engine::Image> bgImage;       // background, on the same object
  engine::Color startingColor{0, 0, 0, 0};  // of the background while the button isn't selected

  // ---- set by the template
  MainNavModules module = MainNavModules::Store;
  engine::Ref<engine::RectTransform> tabName;
  engine::Ref<engine::Image> icon;
  engine::Color focusedIcon{1, 1, 1, 1};    // colour of the icon while the button is selected
  engine::Color unfocusedIcon{1, 1, 1, 1};  // colour of the icon otherwise
  std::string focusedBg;                    // sprite of the background while the button is selected
  std::string unfocusedBg;                  // sprite of the background otherwise
  engine::Color targetColor{0, 0, 0, 0};    // colour of the background while the button is selected

  // Sizes of the button in units. Small: unselected; large: selected
  engine::Vector2 widthSmall{190, 173};
  engine::Vector2 widthLarge{284, 173};
  engine::Vector2 landscapeWidthSmall{190, 180};
  engine::Vector2 landscapeWidthLarge{209, 250};
  // The selected icon
  float buttonDeltaY = 65;  // units by which it is lifted
  float landscapeButtonDeltaY = 65;
  float scaleFactor = 1.35f;
  float landscapeScaleFactor = 1.35f;
  float elementXOffset = 50;  // units; see SetElementOffset
};
