#include "toolkit/widgets/RichTextHelpers.h"

using namespace engine;

// Counts the characters before a position of the label's text, without tags, which take no space on the screen.
static int VisibleCharactersBefore(TextLabel& label, size_t position) {
  const std::string text = label.Text();
  label.SetText(text.substr(0, position));
  const int count = label.CharacterCount();
  label.SetText(text);
  return count;
}

void RichTextHelpers::PlaceImageAtCharacter(Ref<TextLabel> label, Ref<Graphic> image, float yOffset) {
  std::string text = label->Text();
  if (const size_t position = text.find('*'); position != text.npos) {
    const int characterIndex = VisibleCharactersBefore(*label, position);
    LayOutAll(label->rect);
    const Vector2 center = label->CharacterBox(characterIndex).Center() + Vector2(0, yOffset);
    image->rect.SetPosition(label->rect.TransformPoint(Vector3(center, 0)));
  }
  std::ranges::replace(text, '*', ' ');
  label->SetText(text);
}
