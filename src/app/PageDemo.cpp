// Any template with sample data, in any state and language: ./play --demo page:popups/LeaderboardPopup:previous:de
// assets/samples/README.md describes the tables that fill them.
#include "app/Demo.h"
#include "core/extensions/TextExtensions.h"
#include "data/sheets/cars/car.h"
#include "data/sheets/ui/Copy.h"
#include "engine/core/Core.h"
#include "engine/core/Declaration.h"
#include "engine/interface/Controls.h"
#include "engine/interface/Template.h"
#include "engine/interface/TemplateText.h"
#include "engine/storage/Resources.h"
#include "ui/widgets/DynamicHeadline.h"
#include "ui/widgets/ProgressBar.h"
#include "ui/framework/UIScreenManager.h"
#include "ui/results/RewardCardTextures.h"
#include "vehicle/assembly/CarThumbs.h"

using namespace engine;

namespace {

[[noreturn]] void Fail(const Node& at, const std::string& what) { throw std::invalid_argument(at.Place() + ": " + what); }

// "$General_Race" is that text in the player's language, "$SpecialEvents_MasterAll|66" with a value in its place. A part of a
// text with several is chosen by "#1" behind its name.
std::string Words(const Node& node) {
  if (!node.text.starts_with('$')) return node.text;
  // The first part is the name and the rest are values: "$SpecialEvents_MasterAll|66" gives
  // "SpecialEvents_MasterAll" and "66".
  std::vector<std::string> parts = Norv::Extensions::Split(node.text.substr(1), '|');
  const size_t mark = parts[0].find('#');
  const Row<DCopy> row = Data_UI::Copy().Item(std::string_view(parts[0]).substr(0, mark));
  if (!row) Fail(node, "there is no text " + parts[0]);
  const std::string text = mark == std::string::npos ? row->copy() : row->GetCopySplit(parts[0][mark + 1] - '0', false);
  return parts.size() == 1 ? text : DCopy::GetListVars(text, {parts.begin() + 1, parts.end()});
}

// By its path, "car:escort" as the garage shows it, or "card:escort".
Ref<Texture> TextureOf(const std::string& name) {
  const size_t colon = name.find(':');
  if (colon == name.npos) return Resources::Load<Texture>(name);
  const Row<DCar> car = Data_Cars::car().Item(std::string_view(name).substr(colon + 1));
  // Only "card" is tested, and any other word before the colon gives the garage's picture.
  // "car:escort" doesn't match, as its fourth character is the colon.
  return name.starts_with("card") ? UI::RewardCardTextures::Load(car) : CarThumbs::GetDefaultCarThumb(car);
}

// Takes the first component that fits, so the order decides if an object has several. A number
// goes to a bar or an image's fill; without any of these, it is handled like a text.
void Show(SceneObject& object, const Node& value) {
  if (value.kind == Node::Number) {
    if (auto bar = object.Get<ProgressBar>()) return bar->Setup(1), bar->SetProgress(std::stof(value.text));
    if (auto bar = object.Get<FillBar>()) return bar->SetValue(std::stof(value.text));
    if (auto image = object.Get<Image>()) return image->SetFillAmount(std::stof(value.text));
  }
  if (auto label = object.Get<TextLabel>()) return label->SetText(Words(value));
  if (auto bar = object.Get<ProgressBar>()) return bar->SetLabel(Words(value));
  if (auto picture = object.Get<RawImage>()) return picture->SetTexture(TextureOf(value.text));
  if (auto image = object.Get<Image>()) return image->SetSprite(value.text);
  Fail(value, object.name + " has nothing to show this in");
}

// Asks the components for their declared fields, and writes the value into the first field of this
// name.
void SetField(SceneObject& object, std::string_view name, const Node& value) {
  for (auto& component : object.All<Component>()) {
    Declaration said;
    component->Declare(said);
    for (auto& field : said.fields)
      if (field.name == name) {
        if (!field.type->read(field.field, value.Flat(), object)) Fail(value, std::string(name) + " can't be this");
        // AtLoaded runs again after the write, so that what the component sets up there can follow
        // the new value.
        return component->AtLoaded();
      }
  }
  Fail(value, object.name + " has no field " + std::string(name));
}

void Fill(SceneObject& object, const Node& table);

// The row stays as the template of its copies: Row1, Row2 …
void FillList(SceneObject& row, const Node& items) {
  // An item that is a table fills the parts inside its copy; any other is shown on the copy
  // itself. Copies are switched on, since the row may already be off. An empty list just hides the
  // row.
  int count = 0;
  for (auto& [none, item] : items.members) {
    const Ref<SceneObject> made = row.Copy(row.Parent());
    made->name = row.name + std::to_string(++count);
    made->SetActive(true);
    item.kind == Node::Map ? Fill(*made, item) : Show(*made, item);
  }
  row.SetActive(false);
}

void Fill(SceneObject& object, const Node& table) {
  for (auto& [key, value] : table.members) {
    // FillState and Begin read these; they name no object.
    if (key == "like" || key == "frame") continue;
    if (key == "@portrait" || key == "@landscape") {
      // Both comparisons must agree: for @landscape the left one is false, so its table applies if
      // the canvas isn't portrait. It fills the same object, not a part of it.
      if ((key == "@portrait") == (Canvas::shape == eShape::Portrait)) Fill(object, value);
      continue;
    }
    // Splits at the first dot: "Title.size" is the field size of Title, ".size" a field of this
    // object, and "Title" the part itself.
    const size_t dot = key.find('.');
    const std::string name = key.substr(0, dot);
    const Ref<SceneObject> part = name.empty() ? Ref<SceneObject>(&object) : object.Nearest(name);
    if (!part) Fail(value, object.name + " has no " + name);
    // Setting a field doesn't switch the part on, but a text, number or table does. A nested table
    // looks up its names from that part.
    if (dot != key.npos) SetField(*part, std::string_view(key).substr(dot + 1), value);
    else if (value.kind == Node::Truth) part->SetActive(value.text == "true");
    else if (value.kind == Node::List) FillList(*part, value);
    else part->SetActive(true), value.kind == Node::Map ? Fill(*part, value) : Show(*part, value);
  }
}

// A state may begin as another one.
void FillState(SceneObject& page, const Node& states, const std::string& name) {
  const Node* state = states.Find(name);
  if (!state) throw std::invalid_argument(states.file + " has no state " + name);
  // The other state is filled in first, so that this one's values replace it. It may have a "like"
  // of its own, so a chain of them must not lead back to its start, or this wouldn't end.
  if (const Node* first = state->Find("like")) FillState(page, states, first->text);
  Fill(page, *state);
}

// Begin makes this before it reads the choice, since own has to hold the language from before
// SetLanguage.
struct PageCheck : Component {
  const DCopy::eLanguage own = DCopy::Language();      // the player's: the settings keep it
  void AtQuit() override { DCopy::SetLanguage(own); }
  Routine Check(Ref<SceneObject> page) {               // when all is laid out and has come in
    co_await RealSeconds(1.5f);
    for (const std::string& fault : FindCrowdedTexts(*page)) LogWarning(fault);
  }
};

float Begin(const std::string& choice) {
  const Ref<PageCheck> check = SceneObject::Create("Check")->Add<PageCheck>();
  std::vector<std::string> words = Norv::Extensions::Split(choice, ':');
  const std::string path = words[0], sample = "samples/" + path.substr(path.rfind('/') + 1) + ".json";
  std::string state;
  // Language and state may come in either order, and the last of each counts. This precedes the
  // filling, since Words looks up texts in the current language.
  for (size_t i = 1; i < words.size(); ++i)
    if (auto language = EnumNames<DCopy::eLanguage>::Find(words[i])) DCopy::SetLanguage(*language);
    else state = words[i];

  // A template without samples is shown as it stands; if a state is asked for, FillState refuses
  // it.
  const Node states = AssetPath(sample).empty() ? Node{} : ReadNode(ReadAsset(sample), sample);
  Ref<SceneObject> root = Templates::Make("ui/UI", nullptr);
  root->Get<UIScreenManager>()->SetEnabled(false);     // the game would start its own screens
  Ref<SceneObject> place = root->Get<UIScreenManager>()->Canvas()->object;
  const Node* frame = states.Find("frame");
  const Ref<SceneObject> around = Templates::Make(frame ? frame->text : "demo/Backdrop", place);
  const Ref<SceneObject> page = Templates::Make(path, around->Child("Page"));
  // Without a state in the choice, the first table is used. This passes over "frame", which is a
  // text.
  if (state.empty()) for (auto& [name, node] : states.members) if (node.kind == Node::Map) { state = name; break; }
  if (!state.empty()) FillState(*page, states, state);
  for (auto& group : page->All<DynamicHeadlineGroup>(Reach::Below)) group->Animate(0, true);
  check->StartRoutine(check->Check(page));
  return 2;
}

const Demo demo("page", "a template with sample data: page:popups/LeaderboardPopup:previous:de shows that state in German", &Begin);

}  // namespace
