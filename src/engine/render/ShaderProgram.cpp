#include "engine/render/ShaderProgram.h"
#include <epoxy/gl.h>
#include <glm/gtc/type_ptr.hpp>
#include "engine/render/FrameValues.h"

namespace engine {

// With OpenGL 3.1, features of later versions need extensions.
static const char* Language() {
  return epoxy_gl_version() >= 33 ? "#version 330 core\n"
                                  : "#version 140\n#extension GL_ARB_explicit_attrib_location : require\n"
                                    "#extension GL_ARB_texture_multisample : require\n";
}

static unsigned Compile(GLenum kind, const std::string& text) {
  unsigned shader = glCreateShader(kind);
  const char* source[] = {Language(), text.c_str()};
  glShaderSource(shader, 2, source, nullptr);
  glCompileShader(shader);
  GLint good = 0;
  glGetShaderiv(shader, GL_COMPILE_STATUS, &good);
  if (good) return shader;
  char log[4000] = "";
  glGetShaderInfoLog(shader, sizeof log, nullptr, log);
  glDeleteShader(shader);
  throw std::runtime_error(log);
}

ShaderProgram::ShaderProgram(const std::string& vertex, const std::string& fragment, const ShaderValues* defaults)
    : defaults(defaults) {
  const unsigned parts[] = {Compile(GL_VERTEX_SHADER, vertex), Compile(GL_FRAGMENT_SHADER, fragment)};
  name = CardName(CardName::Program);
  for (unsigned part : parts) {
    glAttachShader(name, part);
    glDeleteShader(part);
  }
  glLinkProgram(name);
  for (unsigned part : parts) glDetachShader(name, part);  // otherwise the driver keeps the text
  GLint good = 0;
  glGetProgramiv(name, GL_LINK_STATUS, &good);
  if (!good) {
    char log[4000] = "";
    glGetProgramInfoLog(name, sizeof log, nullptr, log);
    throw std::runtime_error(log);
  }
  if (unsigned block = glGetUniformBlockIndex(name, "Frame"); block != GL_INVALID_INDEX) glUniformBlockBinding(name, block, 0);
  glUseProgram(name);
  const char* own[firstFreeUnit] = {"shadowMap", "depths", "picture", "halo", "paints"};
  for (int unit = 0; unit < firstFreeUnit; ++unit) glUniform1i(glGetUniformLocation(name, own[unit]), unit);

  GLint count = 0;
  glGetProgramiv(name, GL_ACTIVE_UNIFORMS, &count);
  int unit = firstFreeUnit;
  for (int i = 0; i < count; ++i) {
    char text[128];
    GLint size;
    GLenum type;
    glGetActiveUniform(name, GLuint(i), sizeof text, nullptr, &size, &type, text);
    if (text[0] != '_') continue;
    const bool picture = type == GL_SAMPLER_2D || type == GL_SAMPLER_3D || type == GL_SAMPLER_CUBE;
    const int place = glGetUniformLocation(name, text);
    values.push_back({PropertyId(text).number, place, type, picture ? unit : -1, Vector4(NAN)});
    if (picture) {
      glUniform1i(place, unit++);
      hasPictures = true;
    }
  }
}

void ShaderProgram::Use() {
  glUseProgram(name);
  last.block |= hasPictures;  // other textures may have been bound meanwhile
}

// Replaces missing textures: white, or black for cubes.
static unsigned Blank(unsigned type) {
  static Owned<Texture> blanks[3];
  const TextureKind kind = type == GL_SAMPLER_2D ? TextureKind::Flat
      : type == GL_SAMPLER_CUBE                  ? TextureKind::Cube
                                                 : TextureKind::Volume;
  Owned<Texture>& blank = blanks[int(kind)];
  if (!blank) {
    blank = Texture::Create(2, 2, kind);  // in the most frequent format, since drivers compile a program for each
    blank->wrap = TextureWrap::Clamp;
    std::fill(blank->pixels.begin(), blank->pixels.end(), kind == TextureKind::Cube ? 0xFF000000 : 0xFFFFFFFF);
  }
  return blank->OnCard();
}

static Vector4 Linear(Vector4 shown) { return Vector4(LinearLight(Vector3(shown)), shown.w); }

void ShaderProgram::Send(Value& value, const ShaderValues::Value* from) {
  if (value.unit >= 0) {
    const unsigned texture = from && from->texture ? from->texture->OnCard() : Blank(value.type);
    glActiveTexture(GL_TEXTURE0 + unsigned(value.unit));
    glBindTexture(value.type == GL_SAMPLER_2D ? GL_TEXTURE_2D
            : value.type == GL_SAMPLER_CUBE   ? GL_TEXTURE_CUBE_MAP
                                              : GL_TEXTURE_3D,
        texture);
    return;
  }
  if (!from && defaults) from = defaults->Find(value.id);
  const Vector4 numbers = !from ? Vector4(0) : from->kind == ShaderValues::Value::Paint ? Linear(from->numbers) : from->numbers;
  if (numbers == value.sent) return;
  value.sent = numbers;
  switch (value.type) {
    case GL_FLOAT: glUniform1f(value.place, numbers.x); break;
    case GL_FLOAT_VEC2: glUniform2fv(value.place, 1, &numbers.x); break;
    case GL_FLOAT_VEC3: glUniform3fv(value.place, 1, &numbers.x); break;
    case GL_FLOAT_VEC4: glUniform4fv(value.place, 1, &numbers.x); break;
    default: glUniform1i(value.place, int(numbers.x)); break;
  }
}

void ShaderProgram::Set(const ShaderValues* block, const Material* material) {
  const GlobalValues& globals = ShaderGlobals();
  if (block && block->IsEmpty()) block = nullptr;
  const Source now{material ? material->Id() : Identity{}, material ? material->Version() : 0, globals.Version(), block != nullptr};
  if (!block && !last.block && now.material == last.material && now.materialVersion == last.materialVersion &&
      now.globalVersion == last.globalVersion)
    return;
  last = now;
  for (Value& value : values) {
    const ShaderValues::Value* from = block ? block->Find(value.id) : nullptr;
    if (!from && material) from = material->Find(value.id);
    if (!from) from = globals.Find(value.id);
    Send(value, from);
  }
}

int ShaderProgram::Place(const char* uniform) {
  for (auto [known, place] : places)
    if (known == uniform) return place;
  return places.emplace_back(uniform, glGetUniformLocation(name, uniform)).second;
}
void ShaderProgram::Set(const char* uniform, const Matrix4& value) {
  glUniformMatrix4fv(Place(uniform), 1, GL_FALSE, glm::value_ptr(value));
}
void ShaderProgram::Set(const char* uniform, Vector4 value) { glUniform4fv(Place(uniform), 1, &value.x); }
void ShaderProgram::Set(const char* uniform, float value) { glUniform1f(Place(uniform), value); }

}  // namespace engine
