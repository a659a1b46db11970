#include "engine/text/Fonts.h"
#include <ft2build.h>
#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <deque>
#include <filesystem>
#include <map>
#include <sstream>
#include <stdexcept>
#include FT_FREETYPE_H
#include FT_GLYPH_H
#include FT_OUTLINE_H
#include FT_STROKER_H
#include <hb-ot.h>
#include <hb.h>
#include "engine/core/Assets.h"
#include "engine/core/Text.h"

namespace engine {

static std::deque<Font> fonts;
static std::vector<Font*> families[2][2];  // by family and weight

FT_Library Fonts::Library() {
  static FT_Library library = [] {
    FT_Library made;
    FT_Init_FreeType(&made);
    return made;
  }();
  return library;
}

bool Font::Has(char32_t character) const { return FT_Get_Char_Index(face, character) != 0; }

// Returns the paths of all installed fonts, by file name.
static std::map<std::string, std::string> Installed() {
  std::map<std::string, std::string> found;
  const char* shared = std::getenv("XDG_DATA_DIRS");
  const char* home = std::getenv("HOME");
  std::stringstream folders(
      (home ? std::string(home) + "/.local/share:" : "") + (shared && *shared ? shared : "/usr/local/share:/usr/share"));
  for (std::string folder; std::getline(folders, folder, ':');) {
    std::error_code none;
    for (auto& file : std::filesystem::recursive_directory_iterator(
             folder + "/fonts", std::filesystem::directory_options::skip_permission_denied, none))
      found.emplace(file.path().filename(), file.path());
  }
  return found;
}

static Font* Open(const std::string& path, float fit) {
  Font& font = fonts.emplace_back();
  if (FT_New_Face(Fonts::Library(), path.c_str(), 0, &font.face)) throw std::runtime_error("no font can be read from " + path);
  hb_blob_t* blob = hb_blob_create_from_file(path.c_str());
  hb_face_t* face = hb_face_create(blob, 0);
  font.shaper = hb_font_create(face);
  hb_face_destroy(face);
  hb_blob_destroy(blob);
  font.unitsPerEm = float(font.face->units_per_EM);
  font.fit = fit;
  font.number = int(fonts.size());
  if (!FT_Load_Char(font.face, 'H', FT_LOAD_NO_SCALE))
    font.capHeight = float(font.face->glyph->metrics.horiBearingY) / font.unitsPerEm;
  return &font;
}

static void Load() {
  auto installed = Installed();
  std::map<std::string, Font*> opened;
  const std::string listFile = "fonts.txt";
  std::istringstream list(ReadAsset(listFile));
  for (std::string line; std::getline(list, line);) {
    std::stringstream words(line);
    std::string family, weight, file;
    if (!(words >> family >> weight) || family == "//") continue;
    auto& fonts = families[family == "body"][weight == "bold"];
    for (fonts.clear(); words >> file;) {
      size_t star = file.find('*');
      auto at = installed.find(file.substr(0, star));
      if (at == installed.end()) continue;  // the next font is tried
      Font*& font = opened[file];
      if (!font) font = Open(at->second, star == file.npos ? 1 : std::strtof(&file[star + 1], nullptr));
      fonts.push_back(font);
    }
    if (fonts.empty()) throw std::runtime_error(listFile + ": none of the fonts for " + family + " " + weight + " is installed");
  }
}

const Font& Fonts::For(eFont family, bool bold, char32_t character) {
  static const bool loaded = (Load(), true);
  (void)loaded;
  auto& fonts = families[int(family)][bold];
  for (Font* font : fonts)
    if (font->Has(character)) return *font;
  return *fonts.at(0);
}

bool Fonts::HaveAll(eFont family, bool bold, std::string_view text) {
  while (!text.empty()) {
    if (size_t end = text.front() == '<' ? text.find('>') : text.npos; end != text.npos) {
      text.remove_prefix(end + 1);
      continue;
    }
    const char32_t c = TakeCharacter(text);
    if (c >= U' ' && !For(family, bold, c).Has(c)) return false;
  }
  return true;
}

GlyphPicture Fonts::Draw(const Font& font, uint32_t glyph, float size, float shift, float outline) {
  GlyphPicture picture;
  FT_Set_Char_Size(font.face, 0, FT_F26Dot6(std::lround(size * 64)), 72, 72);
  FT_Glyph drawn;
  if (FT_Load_Glyph(font.face, glyph, FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT) || FT_Get_Glyph(font.face->glyph, &drawn))
    return picture;
  if (outline > 0) {
    FT_Stroker stroker;
    FT_Stroker_New(Library(), &stroker);
    FT_Stroker_Set(stroker, FT_Fixed(outline * 64), FT_STROKER_LINECAP_ROUND, FT_STROKER_LINEJOIN_ROUND, 0);
    FT_Glyph_StrokeBorder(&drawn, stroker, false, true);
    FT_Stroker_Done(stroker);
  }
  FT_Vector move{FT_Pos(shift * 64), 0};
  if (!FT_Glyph_To_Bitmap(&drawn, FT_RENDER_MODE_NORMAL, &move, true)) {
    FT_Bitmap& bitmap = reinterpret_cast<FT_BitmapGlyph>(drawn)->bitmap;
    // A transparent border keeps the edges smooth if the picture is scaled.
    const int width = int(bitmap.width) + 2, height = int(bitmap.rows) + 2;
    picture = {width, height, reinterpret_cast<FT_BitmapGlyph>(drawn)->left - 1, reinterpret_cast<FT_BitmapGlyph>(drawn)->top + 1,
        std::vector<uint8_t>(size_t(width * height))};
    for (int y = 0; y < height - 2; ++y)
      std::copy_n(bitmap.buffer + y * bitmap.pitch, bitmap.width, &picture.cover[size_t((y + 1) * width + 1)]);
  }
  FT_Done_Glyph(drawn);
  return picture;
}

}  // namespace engine
