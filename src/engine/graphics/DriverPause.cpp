#include "engine/graphics/DriverPause.h"

#include <epoxy/gl.h>

namespace engine {

// The game calls each function of the graphics driver through a pointer. During a pause, these pointers lead to
// DoNothing instead, so that a measurement finds what a frame costs without the driver.
#define CALL(name) reinterpret_cast<void**>(&epoxy_##name)
static void** const drawingCalls[] = {
    CALL(glBlitFramebuffer),
    CALL(glClear),
    CALL(glDrawArrays),
    CALL(glDrawArraysInstanced),
    CALL(glDrawElements),
    CALL(glDrawElementsInstanced),
    CALL(glDrawElementsInstancedBaseInstance),
};
static void** const otherCalls[] = {
    CALL(glActiveTexture),
    CALL(glBindBuffer),
    CALL(glBindBufferBase),
    CALL(glBindFramebuffer),
    CALL(glBindTexture),
    CALL(glBindVertexArray),
    CALL(glBlendColor),
    CALL(glBlendFunc),
    CALL(glBlendFuncSeparate),
    CALL(glBufferData),
    CALL(glBufferSubData),
    CALL(glClearColor),
    CALL(glDepthFunc),
    CALL(glDepthMask),
    CALL(glDisable),
    CALL(glEnable),
    CALL(glFinish),
    CALL(glFlush),
    CALL(glFrontFace),
    CALL(glPixelStorei),
    CALL(glPolygonOffset),
    CALL(glScissor),
    CALL(glStencilFunc),
    CALL(glStencilMask),
    CALL(glStencilOp),
    CALL(glTexSubImage2D),
    CALL(glUniform1f),
    CALL(glUniform1i),
    CALL(glUniform2f),
    CALL(glUniform3f),
    CALL(glUniform4f),
    CALL(glUniformMatrix4fv),
    CALL(glUseProgram),
    CALL(glVertexAttribPointer),
    CALL(glViewport),
};
#undef CALL

// Stands in for each of the calls above: none of them returns anything.
static void DoNothing() {}

DriverPause::DriverPause(Of what) {
    const auto pause = [this](void** call) {
        _calls.emplace_back(call, std::exchange(*call, reinterpret_cast<void*>(&DoNothing)));
    };
    for (void** call : drawingCalls) pause(call);
    if (what == Of::Everything)
        for (void** call : otherCalls) pause(call);
}

DriverPause::~DriverPause() {
    for (const auto& [call, real] : _calls) *call = real;
}

}  // namespace engine
