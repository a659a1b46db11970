layout(location = 0) in vec3 position;
uniform mat4 model, shadowing;
void main() { gl_Position = shadowing * (model * vec4(position, 1.0)); }
