#pragma once
#include <climits>
#include <string>
#include <vector>
#include "engine/core/Curve.h"
#include "engine/core/Event.h"
#include "engine/interface/Graphics.h"
#include "engine/interface/ScrollView.h"

// A row of numbers to flick through, of which the middle one is selected. It wraps around, or bounces at its ends. Once it is slow
// enough, it glides to the nearest number.
//
// A position says how many numbers the row has moved to the left. In a clamped range it is the value in the middle; otherwise the
// minimum is at position 0, and the values repeat in both directions. For example, in a row from 5 to 14, the number 7 is at
// position 7 if the range is clamped, otherwise at the positions 2, 12, 22 …
class NumberScroller : public engine::ScrollView, public engine::PointerClick {
 public:
  NumberScroller();
  // Sent for each number that reaches the middle, when the row first appears, and by each SetSelectedValue.
  engine::Event<int> onValueChanged;
  int SelectedValue() const { return _selectedValue; }
  void SetSelectedValue(int value);  // without animation

  void AtPointerClick(engine::PointerEvent& event) override;
  void AtPointerScroll(engine::PointerEvent& event) override;
  void AtEnable() override;
  void AfterFrame() override;
  void Declare(engine::Declaration& d) override;

  // ---- not called by the game yet
  int MinValue() const { return m_MinValue; }
  int MaxValue() const { return m_MaxValue; }
  void ControllerScroll(float amount) {  // units/s, which decay quickly
    SetVelocity({amount, 0});
    _isControllerScrolling = true;
  }

 protected:
  void SetClampedRange(int minValue, int maxValue);  // maxValue is exclusive
  virtual std::string TextOf(int value) const;
  void MoveContent(engine::Vector2 to) override;

 private:
  // ---- labels
  static constexpr int labelCount = 9;
  void InitialiseNumbers();          // creates the labels
  void UpdateNumbers();              // sets scale and opacity, by the distance from the middle
  void AssignNumbers(int position);  // sets the labels to the numbers around a position

  // ---- positions
  int ValueAt(int position) const;
  int ClosestPosition(int position) const;                          // in a clamped range, the nearest position within it
  int PositionAt(float x) const;                                    // the position when the content is at x
  float XOf(float position) const { return -_spacing * position; }  // x of the content at this position
  float X() const { return content->AnchoredPosition().x; }         // current x of the content

  // ---- motion after the finger was lifted
  void UpdateMotion();
  void Bounce();
  void GlideToNumber();

  // ---- set by templates
  engine::Ref<engine::TextLabel> m_NumberTemplate;  // the first label; the others are copies of it
  int m_MinValue = 0;
  int m_MaxValue = 100;                                            // exclusive
  bool m_Clamped = false;                                          // bounces at the ends instead of wrapping around
  float m_spacingScale = 1;                                        // distance between two numbers, in widths of the template
  float m_VisibleRange = 3;                                        // numbers from the middle until they have faded out
  float m_MinScale = .25f;                                         // scale of numbers that have faded out
  engine::Curve m_FalloffCurve = engine::Curve::Ease(0, 0, 1, 1);  // scale and opacity by closeness to the middle

  // ---- taken from the template label
  float _spacing = 100;        // distance between two numbers in units
  engine::Color _middleColor;  // colour of the labels in the middle

  // ---- state
  std::vector<engine::Ref<engine::TextLabel>> _labels;  // all labels
  int _selectedValue = 0;
  int _position = INT_MIN;              // at which the labels were filled; INT_MIN: they have to be filled again
  bool _isControllerScrolling = false;  // true from a call of ControllerScroll until the row has slowed down
};

// A row of texts to flick through, like the numbers of a NumberScroller. It never wraps around.
class TextScroller : public NumberScroller {
 public:
  void SetTextItems(std::vector<std::string> items);
  std::string GetTextItem(int index) const;  // "" if out of range

  // ---- not called by the game yet
  std::string SelectedText() const { return GetTextItem(SelectedValue()); }
  void SetSelectedText(const std::string& text);  // selects the first text if `text` isn't in the list

 protected:
  std::string TextOf(int value) const override { return GetTextItem(value); }

 private:
  std::vector<std::string> textItems;
};
