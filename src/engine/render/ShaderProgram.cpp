#include "engine/render/ShaderProgram.h"
#include <epoxy/gl.h>
#include <glm/gtc/type_ptr.hpp>
#include "engine/render/FrameValues.h"

namespace engine {

// Returns the first lines of each shader, with the version of the language. With OpenGL 3.1, they enable extensions for features of
// later versions.
static const char* VersionLines() {
  return epoxy_gl_version() >= 33 ? "#version 330 core\n"
                                  : "#version 140\n#extension GL_ARB_explicit_attrib_location : require\n"
                                    "#extension GL_ARB_texture_multisample : require\n";
}

// Returns the compiler's messages about a shader or program. read: glGetShaderInfoLog or glGetProgramInfoLog
static std::string ReadLog(unsigned object, void (*read)(GLuint, GLsizei, GLsizei*, GLchar*)) {
  char log[4000] = "";
  read(object, sizeof log, nullptr, log);
  return log;
}

static unsigned Compile(GLenum kind, const std::string& text) {
  unsigned shader = glCreateShader(kind);
  const char* source[] = {VersionLines(), text.c_str()};
  glShaderSource(shader, 2, source, nullptr);
  glCompileShader(shader);
  GLint succeeded = 0;
  glGetShaderiv(shader, GL_COMPILE_STATUS, &succeeded);
  if (succeeded) return shader;
  const std::string log = ReadLog(shader, glGetShaderInfoLog);
  glDeleteShader(shader);
  throw std::runtime_error(log);
}

ShaderProgram::ShaderProgram(const std::string& vertex, const std::string& fragment, const ShaderValues* defaults)
    : program(GlObject::Program), defaults(defaults) {
  Link(vertex, fragment);
  glUseProgram(program);
  AssignReservedUnits();
  FindMaterialUniforms();
}

void ShaderProgram::Link(const std::string& vertex, const std::string& fragment) {
  const auto attach = [this](GLenum kind, const std::string& text) {
    const unsigned shader = Compile(kind, text);
    glAttachShader(program, shader);
    glDeleteShader(shader);  // takes effect once the shader is detached or the program deleted
    return shader;
  };
  const unsigned shaders[] = {attach(GL_VERTEX_SHADER, vertex), attach(GL_FRAGMENT_SHADER, fragment)};
  glLinkProgram(program);
  for (unsigned shader : shaders) glDetachShader(program, shader);  // otherwise the driver keeps the text
  GLint succeeded = 0;
  glGetProgramiv(program, GL_LINK_STATUS, &succeeded);
  if (!succeeded) throw std::runtime_error(ReadLog(program, glGetProgramInfoLog));

  // Binding point 0 supplies the FrameValues to the uniform block "Frame".
  if (unsigned block = glGetUniformBlockIndex(program, "Frame"); block != GL_INVALID_INDEX)
    glUniformBlockBinding(program, block, 0);
}

void ShaderProgram::AssignReservedUnits() {
  // names of the textures in shaders, in the order of TextureUnit
  constexpr const char* samplers[] = {"shadowMap", "depths", "picture", "halo", "albedo"};
  static_assert(std::size(samplers) == size_t(TextureUnit::FirstOfMaterial));
  for (int unit = 0; unit < int(std::size(samplers)); ++unit) glUniform1i(glGetUniformLocation(program, samplers[unit]), unit);
}

// Finds the uniforms whose names begin with "_", and assigns a texture unit to each texture among them.
void ShaderProgram::FindMaterialUniforms() {
  GLint count = 0;
  glGetProgramiv(program, GL_ACTIVE_UNIFORMS, &count);
  int nextUnit = int(TextureUnit::FirstOfMaterial);
  for (int i = 0; i < count; ++i) {
    char name[128];
    GLint size;
    GLenum type;
    glGetActiveUniform(program, GLuint(i), sizeof name, nullptr, &size, &type, name);
    if (name[0] != '_') continue;
    MaterialUniform& uniform = materialUniforms.emplace_back(MaterialUniform{
        .id = name,
        .location = glGetUniformLocation(program, name),
        .type = type,
        .unit = std::nullopt,
        .lastSent = Vector4(NAN),  // differs from any value, so that the first one is sent
    });
    const bool isTexture = type == GL_SAMPLER_2D || type == GL_SAMPLER_3D || type == GL_SAMPLER_CUBE;
    if (!isTexture) continue;
    glUniform1i(uniform.location, nextUnit);
    uniform.unit = TextureUnit(nextUnit++);
    hasTextures = true;
  }
}

void ShaderProgram::Use() {
  glUseProgram(program);
  mustSendAll |= hasTextures;  // other textures may have been bound meanwhile
}

static TextureKind KindOf(unsigned samplerType) {
  switch (samplerType) {
    case GL_SAMPLER_2D: return TextureKind::Flat;
    case GL_SAMPLER_CUBE: return TextureKind::Cube;
    default: return TextureKind::Volume;
  }
}

// Returns a plain texture in place of a missing one: white, or black for cubes.
static unsigned BlankTexture(TextureKind kind) {
  static Owned<Texture> textures[3];
  Owned<Texture>& blank = textures[int(kind)];
  if (!blank) {
    blank = Texture::Create(2, 2, kind);  // has the most frequent format, since drivers compile a program for each format
    blank->wrap = TextureWrap::Clamp;
    std::fill(blank->pixels.begin(), blank->pixels.end(), kind == TextureKind::Cube ? 0xFF000000 : 0xFFFFFFFF);
  }
  return blank->Upload();
}

static Vector4 ToLinearLight(Vector4 shown) { return Vector4(LinearLight(Vector3(shown)), shown.w); }

void ShaderProgram::SendTexture(const MaterialUniform& uniform, const ShaderValues::Value* value) {
  const TextureKind kind = KindOf(uniform.type);
  const unsigned texture = value && value->texture ? value->texture->Upload() : BlankTexture(kind);
  SelectUnit(*uniform.unit);
  glBindTexture(TargetOf(kind), texture);
}

void ShaderProgram::SendNumbers(MaterialUniform& uniform, const ShaderValues::Value* value) {
  Vector4 numbers(0);
  if (value) numbers = value->isSrgb ? ToLinearLight(value->numbers) : value->numbers;
  if (numbers == uniform.lastSent) return;
  uniform.lastSent = numbers;
  switch (uniform.type) {
    case GL_FLOAT: glUniform1f(uniform.location, numbers.x); break;
    case GL_FLOAT_VEC2: glUniform2fv(uniform.location, 1, &numbers.x); break;
    case GL_FLOAT_VEC3: glUniform3fv(uniform.location, 1, &numbers.x); break;
    case GL_FLOAT_VEC4: glUniform4fv(uniform.location, 1, &numbers.x); break;
    default: glUniform1i(uniform.location, int(numbers.x)); break;
  }
}

// Returns the value from the first of these sources that has it. Sources may be null.
static const ShaderValues::Value* FindFirst(PropertyId id, std::initializer_list<const ShaderValues*> sources) {
  for (const ShaderValues* source : sources) {
    const ShaderValues::Value* value = source ? source->Find(id) : nullptr;
    if (value) return value;
  }
  return nullptr;
}

void ShaderProgram::SetValues(const ShaderValues* block, const Material* material) {
  const GlobalValues& globals = ShaderGlobals();
  if (block && block->IsEmpty()) block = nullptr;
  const Source source{
      .material = material ? material->Id() : Identity{},
      .materialVersion = material ? material->Version() : 0,
      .globalVersion = globals.Version(),
  };
  if (!block && !mustSendAll && source == lastSource) return;

  lastSource = source;
  mustSendAll = block != nullptr;  // the next call has to replace the block's values, which `lastSource` doesn't record
  for (MaterialUniform& uniform : materialUniforms) {
    const ShaderValues::Value* value = FindFirst(uniform.id, {block, material, &globals, defaults});
    if (uniform.unit) SendTexture(uniform, value);
    else SendNumbers(uniform, value);
  }
}

int ShaderProgram::Location(const char* uniform) {
  for (auto [known, location] : locations)
    if (known == uniform) return location;  // the same literal: see Set in the header
  return locations.emplace_back(uniform, glGetUniformLocation(program, uniform)).second;
}

void ShaderProgram::Set(const char* uniform, const Matrix4& value) {
  glUniformMatrix4fv(Location(uniform), 1, GL_FALSE, glm::value_ptr(value));
}
void ShaderProgram::Set(const char* uniform, Vector4 value) { glUniform4fv(Location(uniform), 1, &value.x); }
void ShaderProgram::Set(const char* uniform, float value) { glUniform1f(Location(uniform), value); }

}  // namespace engine
