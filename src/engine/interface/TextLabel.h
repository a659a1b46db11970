#pragma once
#include <array>
#include <string>
#include <string_view>
#include "engine/interface/Graphic.h"
#include "engine/interface/Layout.h"
#include "engine/text/RichText.h"

namespace engine {

// A text with tags, laid out in its rectangle. Lengths are in units of the interface.
class TextLabel : public Graphic, public Measured {
 public:
  TextLabel() {
    touchTarget = false;
    rect.parts.measured = this;
  }

  // ---- text and typography; TextStyle explains the settings
  const std::string& Text() const { return text; }
  float FontSize() const { return size; }
  eLetters Letters() const { return letters; }
  void SetText(const std::string& to) { SetTextProperty(text, to); }
  void SetFont(eFont to) { SetTextProperty(font, to); }
  void SetFontSize(float to) { SetTextProperty(size, to); }
  void SetSmallest(float to) { SetTextProperty(smallest, to); }  // TextStyle::minSize
  void SetBold(bool to) { SetTextProperty(bold, to); }
  void SetLetters(eLetters to) { SetTextProperty(letters, to); }
  void SetSpacing(float to) { SetTextProperty(spacing, to); }
  void SetWrap(bool to) { SetTextProperty(wrap, to); }
  void SetAlign(Point to) { SetTextProperty(align, to); }
  void SetTags(bool to) { SetTextProperty(tags, to); }

  // ---- appearance
  void SetLower(Color to) { SetAndRedraw(lower, to); }  // colour at the bottom of capital letters, for a gradient
  void SetOutline(Color color, float width) {
    SetAndRedraw(outline, color);
    SetAndRedraw(outlineWidth, width);
  }
  void SetVisibleCount(int characters) { SetAndRedraw(visible, characters); }  // number of visible characters, without tags

  // ---- measurements
  const RichText& Layout() { return LayoutFor(rect.Size()); }       // the text's layout for the label's current size
  int CharacterCount() { return int(Layout().characters.size()); }  // without tags
  Box CharacterBox(int index);                                      // rectangle of a character, relative to the pivot
  Vector2 PreferredSize() { return {Measure(horizontalAxis), Measure(verticalAxis)}; }
  bool HasAllCharacters(std::string_view of) const { return Fonts::HaveAll({font, bold}, of); }  // true if its fonts have them

  float Measure(int axis) override;  // in units; the height is that for the current width
  void Draw(Painter& painter, Box box, const DrawContext& context) override;
  void Declare(Declaration& d) override;
  void InvalidateRefs() override {
    ClearPart(rect.parts.measured, static_cast<Measured*>(this));
    Graphic::InvalidateRefs();
  }

 private:
  struct LayoutInputs {  // what a layout depends on
    std::string text;
    std::string language;
    TextStyle style;
    Vector2 maxSize{-1};  // units; below 0: nothing is cached yet
    bool operator==(const LayoutInputs&) const = default;
  };
  struct CachedLayout {
    LayoutInputs inputs;
    RichText layout;
  };

  template <class T> void SetTextProperty(T& field, const std::type_identity_t<T>& to) {
    if (SetAndRedraw(field, to)) rect.MarkLayout();
  }
  TextStyle Style() const;
  const RichText& LayoutFor(Vector2 maxSize);

  std::string text;

  // These fields make up the TextStyle. Some have other names there, since templates use these.
  eFont font = eFont::Body;
  float size = 32;
  float smallest = 0;       // TextStyle::minSize
  float lineHeight = 1.3f;  // differs from the default of TextStyle, since the templates were made for this value
  float spacing = 0;
  bool bold = false;
  bool wrap = true;
  bool tags = true;
  eLetters letters = eLetters::AsWritten;
  Point align{0, 1};

  Color lower{0, 0, 0, 0};  // transparent: no gradient
  Color outline{0, 0, 0, 1};
  float outlineWidth = 0;
  int visible = RichText::allCharacters;  // number of characters that are shown

  std::array<CachedLayout, 3> cachedLayouts;  // measuring and drawing need layouts for different sizes
  size_t nextCachedLayout = 0;                // index of the cached layout that is replaced next
};

}  // namespace engine
