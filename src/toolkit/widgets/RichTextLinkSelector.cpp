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

void RichTextLinkSelector::AfterFrame() {
  const auto& links = object->Get<TextLabel>()->Layout().links;
  std::vector<Line> lines;
  for (size_t i = 0; i < links.size(); ++i)
    for (const Box& box : links[i].boxes) lines.push_back({int(i), box});
  if (lines == coveredLines) return;
  coveredLines = lines;
  clickSubscriptions.clear();
  while (const Ref<SceneObject> old = object->Child("link")) old->Destroy();
  for (const Line& line : lines) AddButton(line, links[size_t(line.link)].id);
}

void RichTextLinkSelector::AddButton(const Line& line, const std::string& id) {
  const Ref<SceneObject> button = Templates::Make("widgets/link", object);
  RectOf(*button).SetPlace({{0, 1}, {0, 1}, {.5f, .5f}, line.box.Center(), line.box.Size()});
  clickSubscriptions.push_back(button->Get<KovraButton>()->onClick.Add([this, link = line.link, id] { Press(link, id); }));
}

void RichTextLinkSelector::Press(int linkIndex, const std::string&) {
  if (const auto found = OnLinkPressed.find(linkIndex); found != OnLinkPressed.end()) found->second();
}
