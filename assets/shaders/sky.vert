// One triangle behind everything.
uniform mat4 toWorld;                   // from clip space to a direction
out vec3 far;
void main() {
  gl_Position = vec4(gl_VertexID == 1 ? 3 : -1, gl_VertexID == 2 ? 3 : -1, 1.0, 1.0);
  vec4 place = toWorld * gl_Position;
  far = place.xyz / place.w;
}
