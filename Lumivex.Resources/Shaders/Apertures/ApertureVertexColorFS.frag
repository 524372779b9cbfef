layout(location = 0) in vec4 stroke;  // colour and coverage
layout(location = 0) out vec4 color;

void main() { color = vec4(stroke.rgb * stroke.a, 1); }
