/*
 * Builds the OpenGL programs for materials and hands them their values. FindProgram puts the
 * source together from form, defines and shader code and compiles it once for each combination;
 * Program's constructor links it and records its uniforms. Use then has to come before
 * ApplyValues, because uniforms are set on the program in use. A shader that fails is logged and
 * replaced by the standard one.
 */
#include <epoxy/gl.h>

#include <set>

#include "engine/core/Log.h"
#include "engine/render/Device.h"
#include "engine/render/Picture.h"

namespace engine {

namespace {

// Gives 0 on an error, after logging the driver's message, of which at most 999 characters are
// kept.
uint32_t Compile(const std::string& name, GLenum kind, const std::string& code) {
    uint32_t shader = glCreateShader(kind);
    const char* text = code.c_str();
    glShaderSource(shader, 1, &text, nullptr);
    glCompileShader(shader);
    GLint good = 0;
    glGetShaderiv(shader, GL_COMPILE_STATUS, &good);
    if (good) return shader;
    char message[1000] = "";
    glGetShaderInfoLog(shader, sizeof message, nullptr, message);
    log::Error("The shader " + name + " has an error: " + message);
    glDeleteShader(shader);
    return 0;
}

}  // namespace

// If compiling or linking fails, handle is not set, which is how FindProgram recognises a useless
// program.
Program::Program(const std::string& name, const std::string& vertexCode, const std::string& fragmentCode) {
    uint32_t vertex = Compile(name, GL_VERTEX_SHADER, vertexCode);
    uint32_t fragment = Compile(name, GL_FRAGMENT_SHADER, fragmentCode);
    uint32_t made = glCreateProgram();
    GLint good = 0;
    if (vertex && fragment) {
        glAttachShader(made, vertex);
        glAttachShader(made, fragment);
        glLinkProgram(made);
        glGetProgramiv(made, GL_LINK_STATUS, &good);
        if (!good) log::Error("The parts of the shader " + name + " don't fit together");
    }
    // A shader attached to a program is only marked here and goes away with it; deleting 0 does
    // nothing.
    glDeleteShader(vertex);
    glDeleteShader(fragment);
    if (!good) {
        glDeleteProgram(made);
        return;
    }
    handle = made;

    // Needed before the glUniform calls below, which act on the program in use.
    glUseProgram(handle);
    viewProjection = glGetUniformLocation(handle, "_ViewProjection");
    fromPicture = glGetUniformLocation(handle, "_FromPicture");
    canvas = glGetUniformLocation(handle, "_Canvas");
    clip = glGetUniformLocation(handle, "_Clip");
    // Sampler units that stay fixed are set once here. A program without this uniform yields
    // location -1, which OpenGL ignores.
    glUniform1i(glGetUniformLocation(handle, "_Poses"), posesUnit);
    constexpr int inOrder[UiBatch::mostTextures] = {0, 1, 2, 3, 4, 5, 6, 7};
    // These are set here or by Use; in the list below, ApplyValues would overwrite them with
    // values of materials.
    static const std::set<std::string> setApart{"_ViewProjection", "_FromPicture", "_Canvas",
                                                "_Clip",           "_Poses",       "_Slots[0]"};
    GLint count = 0, unit = 0;
    glGetProgramiv(handle, GL_ACTIVE_UNIFORMS, &count);
    for (GLuint i = 0; i < static_cast<GLuint>(count); ++i) {
        char text[128] = "";
        GLint size = 0;
        GLenum type = 0;
        glGetActiveUniform(handle, i, sizeof text, nullptr, &size, &type, text);
        int location = glGetUniformLocation(handle, text);
        // OpenGL reports an array by its first element and gives its length as size, so an array
        // of 4 gets units 0 to 3.
        if (std::string_view(text) == "_Slots[0]") glUniform1iv(location, size, inOrder);
        if (setApart.contains(text)) continue;
        if (type == GL_SAMPLER_2D) glUniform1i(location, unit);
        // Samplers get units in the order in which they are reported, and -1 marks a uniform that
        // isn't a texture: sampler, vector, sampler become 0, -1, 1.
        uniforms.push_back({PropertyId(text), location, type, type == GL_SAMPLER_2D ? unit++ : -1});
    }
}

Program::~Program() { glDeleteProgram(handle); }

// Two stores save work: the material keeps its programs of pass 0, and the device keeps all by
// their full source. The result is null when the material has no shader, or when the standard
// shader fails as well.
const Program* Device::FindProgram(const Material& material, Form form, int pass, int slots) {
    const Shader* shader = material.GetShader().get();
    if (!shader) return nullptr;
    const ShaderGlobals& globals = ShaderGlobals::Current();
    // A change of global keywords may call for other programs, so what the material has kept is
    // dropped; the device's store stays.
    if (material.m_keywordChanges != ShaderGlobals::KeywordChanges()) {
        material.m_programs = {};
        material.m_keywordChanges = ShaderGlobals::KeywordChanges();
    }
    // By form, and the loose form with 2, 4 and 8 textures after it.
    size_t place = static_cast<size_t>(form) + (slots == 1 ? 0 : slots == 2 ? 1 : slots == 4 ? 2 : 3);
    // Slots of 2, 4 and 8 lie 1, 2 and 3 places after the form, so counts above 1 suit the loose
    // form only. It is a reference, so that the assignment at the end fills the place.
    const Program*& kept = material.m_programs[place];
    if (pass == 0 && kept) return kept->handle ? kept : nullptr;

    // A code that takes its place is drawn the same way.
    const DrawState& state = shader->state;
    // Too detailed for the current limit: the standard code is used, while state still refers to
    // the material's own shader and decides on the defines.
    if (shader->detail > globals.DetailLimit()) shader = Shader::Standard().get();
    auto find = [&](const Shader& wanted) {
        std::string defines =
            "#define SLOTS " + std::to_string(slots) + "\n#define PASS " + std::to_string(pass) + "\n";
        if (state.blend == Blend::None) defines += "#define OPAQUE\n";
        if (state.backSides) defines += "#define OUTLINE\n";
        // A set has one order and no duplicates, so the same keywords make the same key however
        // they were switched on.
        std::set<std::string> keywords = material.Keywords();
        keywords.insert(globals.Keywords().begin(), globals.Keywords().end());
        std::string code = FragmentCode(form, "", wanted.code);
        // Keywords that the code doesn't contain are left out, or each would double the programs
        // for nothing. A match within a longer word counts as well and costs at most a further
        // variant.
        for (const std::string& keyword : keywords)
            if (code.find(keyword) != std::string::npos) defines += "#define " + keyword + "\n";
        // Failed programs stay in the store too, so a faulty shader is compiled and logged once,
        // not each frame. The unique pointer keeps the address steady for the materials that
        // remember it.
        auto& program = m_programs[std::to_string(static_cast<int>(form)) + defines + wanted.code];
        if (!program)
            program = std::make_unique<Program>(wanted.name, VertexCode(form, defines),
                                                FragmentCode(form, defines, wanted.code));
        return program.get();
    };
    const Program* found = find(*shader);
    if (!found->handle) found = find(*Shader::Standard());
    if (pass == 0) kept = found;
    return found->handle ? found : nullptr;
}

void Device::Use(const Program& program, const Mat4& viewProjection, const Mat4& canvas, Vec4 clip) {
    glUseProgram(program.handle);
    glUniformMatrix4fv(program.viewProjection, 1, GL_FALSE, &viewProjection[0][0]);
    // The inverse is costly, so it is computed only for programs that ask for it.
    if (program.fromPicture >= 0) {
        Mat4 fromPicture = glm::inverse(viewProjection);
        glUniformMatrix4fv(program.fromPicture, 1, GL_FALSE, &fromPicture[0][0]);
    }
    if (program.canvas >= 0) glUniformMatrix4fv(program.canvas, 1, GL_FALSE, &canvas[0][0]);
    if (program.clip >= 0) glUniform4fv(program.clip, 1, &clip.x);
}

void Device::ApplyValues(const Program& program, const Material& material, const ShaderValues* block,
                         const Texture* mainTexture) {
    static const PropertyId depth("_Depth");
    const ShaderGlobals& globals = ShaderGlobals::Current();
    const Shader* shader = material.GetShader().get();
    // The first source that knows a property wins: block, material, the shader's defaults, then
    // the globals. A global value therefore doesn't reach a shader that has a default for it.
    const ShaderValues* sources[] = {block, &material, shader ? &shader->defaults : nullptr, &globals};
    for (const Program::Uniform& uniform : program.uniforms) {
        if (uniform.unit >= 0 && uniform.property == depth) {
            BindDepth(uniform.unit);
            continue;
        }
        if (uniform.unit >= 0) {
            // The texture passed in beats all sources, but for the main texture only. An entry
            // that holds null doesn't end the search.
            const Texture* texture = uniform.property == properties::mainTexture ? mainTexture : nullptr;
            for (const ShaderValues* source : sources) {
                if (texture) break;
                const AssetPtr<Texture>* found = source ? source->FindTexture(uniform.property) : nullptr;
                if (found) texture = found->get();
            }
            BindTexture(uniform.unit, texture);
            continue;
        }
        const Vec4* found = nullptr;
        for (const ShaderValues* source : sources)
            if (source && !found) found = source->FindVector(uniform.property);
        Vec4 value = found ? *found : uniform.property.Default();
        // Values are stored as four floats, and the uniform takes as many as its type has; an int
        // cuts off the fraction, 2.7 becoming 2. Other types are left as they are.
        switch (uniform.type) {
            case GL_FLOAT:
                glUniform1f(uniform.location, value.x);
                break;
            case GL_FLOAT_VEC2:
                glUniform2fv(uniform.location, 1, &value.x);
                break;
            case GL_FLOAT_VEC3:
                glUniform3fv(uniform.location, 1, &value.x);
                break;
            case GL_FLOAT_VEC4:
                glUniform4fv(uniform.location, 1, &value.x);
                break;
            case GL_INT:
                glUniform1i(uniform.location, static_cast<GLint>(value.x));
                break;
            default:
                break;
        }
    }
}

}  // namespace engine
