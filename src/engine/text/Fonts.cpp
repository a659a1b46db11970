#include "engine/text/Fonts.h"
#include <ft2build.h>
#include <cstdlib>
#include <filesystem>
#include <map>
#include <sstream>
#include <stdexcept>
#include <string>
#include <vector>
#include FT_FREETYPE_H
#include <hb.h>
#include "engine/core/Assets.h"
#include "engine/core/Text.h"

namespace engine {

// ---- font files

using FontFiles = std::map<std::string, std::string>;  // paths by file name

// Returns the folders in which programs look for fonts and other data, separated by colons.
static std::string DataFolders() {
  const char* home = std::getenv("HOME");
  const std::string ownFolder = home ? std::string(home) + "/.local/share:" : "";
  const char* sharedFolders = std::getenv("XDG_DATA_DIRS");
  const bool hasSharedFolders = sharedFolders && *sharedFolders;
  return ownFolder + (hasSharedFolders ? sharedFolders : "/usr/local/share:/usr/share");
}

static FontFiles FindInstalledFonts() {
  FontFiles found;
  std::istringstream folders(DataFolders());
  for (std::string folder; std::getline(folders, folder, ':');) {
    std::error_code ignored;  // the folder may be missing
    constexpr auto options = std::filesystem::directory_options::skip_permission_denied;
    for (auto& file : std::filesystem::recursive_directory_iterator(folder + "/fonts", options, ignored))
      found.emplace(file.path().filename(), file.path());
  }
  return found;
}

static FT_Library OpenLibrary() {
  FT_Library library;
  FT_Init_FreeType(&library);
  return library;
}

static Font OpenFont(const std::string& path) {
  static const FT_Library library = OpenLibrary();
  Font font;
  if (FT_New_Face(library, path.c_str(), 0, &font.face)) throw std::runtime_error("no font can be read from " + path);
  font.unitsPerEm = float(font.face->units_per_EM);
  const bool hasCapitals = FT_Load_Char(font.face, 'H', FT_LOAD_NO_SCALE) == 0;
  if (hasCapitals) font.capHeight = float(font.face->glyph->metrics.horiBearingY) / font.unitsPerEm;

  hb_blob_t* file = hb_blob_create_from_file(path.c_str());
  hb_face_t* face = hb_face_create(file, 0);
  font.shaper = hb_font_create(face);
  hb_face_destroy(face);  // font.shaper keeps its own reference to the face
  hb_blob_destroy(file);
  return font;
}

bool Font::Has(char32_t character) const { return FT_Get_Char_Index(face, character) != 0; }

// ---- the list of fonts: assets/fonts.txt

static constexpr const char* listFile = "fonts.txt";
static std::map<std::string, Font> openFonts;  // by their entry in fonts.txt

// Opens the font of an entry in the list, such as "NotoSans-Bold.ttf" or "NotoSansCJK-Bold.ttc*0.9". Several lines of the list may
// have the same entry. Returns null if the font isn't installed.
static const Font* FindFont(const std::string& entry, const FontFiles& installed) {
  if (const auto open = openFonts.find(entry); open != openFonts.end()) return &open->second;
  const size_t star = std::min(entry.find('*'), entry.size());
  const auto file = installed.find(entry.substr(0, star));
  if (file == installed.end()) return nullptr;

  Font font = OpenFont(file->second);
  if (star < entry.size()) ReadNumber(std::string_view(entry).substr(star + 1), font.sizeFactor);
  font.number = int(openFonts.size());
  return &openFonts.emplace(entry, font).first->second;
}

static Typeface TypefaceNamed(const std::string& family, const std::string& weight) {
  for (const EnumName& known : EnumNames<eFont>::All())
    if (EqualIgnoringCase(known.name, family)) return {.family = eFont(known.value), .bold = weight == "bold"};
  throw std::runtime_error(std::string(listFile) + ": unknown family " + family);
}

// The fonts of each typeface. A font is only used for characters that those before it don't have.
using FontTable = std::map<Typeface, std::vector<const Font*>>;

static FontTable LoadFonts() {
  FontTable table;
  const FontFiles installed = FindInstalledFonts();
  std::istringstream list(ReadAsset(listFile));
  for (std::string line; std::getline(list, line);) {
    std::istringstream words(line);
    std::string family, weight;
    const bool isEmpty = !(words >> family >> weight);
    if (isEmpty || family == "//") continue;

    std::vector<const Font*>& fonts = table[TypefaceNamed(family, weight)];
    for (std::string entry; words >> entry;)
      if (const Font* font = FindFont(entry, installed)) fonts.push_back(font);
    if (fonts.empty())
      throw std::runtime_error(std::string(listFile) + ": none of the fonts for " + family + " " + weight + " is installed");
  }
  return table;
}

// ---- choosing fonts

const Font& Fonts::For(Typeface typeface, char32_t character) {
  static const FontTable table = LoadFonts();
  const std::vector<const Font*>& fonts = table.at(typeface);
  for (const Font* font : fonts)
    if (font->Has(character)) return *font;
  return *fonts.front();
}

bool Fonts::HaveAll(Typeface typeface, std::string_view text) {
  while (!text.empty()) {
    const size_t tagEnd = text.starts_with('<') ? text.find('>') : text.npos;
    if (tagEnd != text.npos) {
      text.remove_prefix(tagEnd + 1);
      continue;
    }
    const char32_t character = TakeCharacter(text);
    const bool needsGlyph = character >= U' ';  // control characters need none
    if (needsGlyph && !For(typeface, character).Has(character)) return false;
  }
  return true;
}

}  // namespace engine
