#pragma once
// OpenGL 3.3 on desktops, ES 3 on phones. Without a context (a test, a headless run) every call does nothing.
#ifdef __ANDROID__
#include <GLES3/gl3.h>
#else
#define GL_GLEXT_PROTOTYPES
#include <GL/gl.h>
#endif
