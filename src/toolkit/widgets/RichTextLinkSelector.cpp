/*
 * Keeps a button over each box of each link in a label. AfterFrame compares the links of the
 * current layout with those covered last, and rebuilds the buttons only if they differ. A click
 * passes the link's index to Press, which runs the action stored for it, if there is one.
 */
#include "toolkit/widgets/RichTextLinkSelector.h"
#include "engine/core/Register.h"
#include "engine/interface/Template.h"
#include "toolkit/widgets/KovraButton.h"

using namespace engine;

REGISTER(RichTextLinkSelector);

Ref<RichTextLinkSelector> RichTextLinkSelector::SetupLinkSelector(Ref<SceneObject> label) {
  Ref<RichTextLinkSelector> selector = label->Get<RichTextLinkSelector>();
  if (!selector) selector = label->Add<RichTextLinkSelector>();
  selector->SetEnabled(true);
  return selector;
}

// Replaces the buttons if the text or its layout has changed.
void RichTextLinkSelector::AfterFrame() {
  const auto& links = object->Get<TextLabel>()->Layout().links;
  std::vector<Line> lines;
  for (size_t i = 0; i < links.size(); ++i)
    for (const Box& box : links[i].boxes) lines.push_back({int(i), links[i].id, box});
  if (lines == coveredLines) return;
  coveredLines = lines;
  // The loop below looks up "link" afresh each time, so it ends only if Destroy takes the child
  // out of that lookup at once.
  clickSubscriptions.clear();
  while (const Ref<SceneObject> old = object->Child("link")) old->Destroy();
  for (const Line& line : lines) AddButton(line);
}

void RichTextLinkSelector::AddButton(const Line& line) {
  const Ref<SceneObject> button = Templates::Make("widgets/link", object);  // the object is called "link", like its template
  RectOf(*button).SetPlace(
      {.anchorMin = {0, 1}, .anchorMax = {0, 1}, .pivot = {.5f, .5f}, .position = line.box.Center(), .size = line.box.Size()});
  // Captures the line by value, because the reference points into a list that is gone after
  // AfterFrame.
  clickSubscriptions.push_back(button->Get<KovraButton>()->onClick.Add([this, line] { Press(line.link, line.id); }));
}

void RichTextLinkSelector::Press(int linkIndex, const std::string& /*id*/) {
  if (const auto found = OnLinkPressed.find(linkIndex); found != OnLinkPressed.end()) found->second();
}
