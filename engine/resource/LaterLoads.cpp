/*
 * Carries loads over several frames, so that no frame has to wait for a whole one. Add sends the
 * first file to a worker, which decodes it and puts the result in m_decoded; Step, once a frame on
 * the main thread, passes it to Arrive, which adds the files that it refers to in turn. When
 * nothing is missing any more, Begin turns the load into small steps, and after the last one its
 * callback gets the asset. Loads finish in the order in which they were added, and they share the
 * decoded files in m_files until none is left.
 */
#include "engine/resource/LaterLoads.h"

#include <algorithm>
#include <chrono>

#include "engine/resource/Bundle.h"
#include "engine/resource/SceneText.h"
#include "engine/text/Words.h"

namespace engine {

namespace {

using Clock = std::chrono::steady_clock;
// The limit is checked between steps, so a single long step can still exceed it.
constexpr auto mostOfAFrame = std::chrono::milliseconds(3);

std::string ExtensionOf(const std::string& file) {
    // The search starts after the last slash, so a dot in a folder's name doesn't count:
    // "v1.2/readme" has no extension.
    size_t dot = file.find('.', file.rfind('/') + 1);
    return dot == std::string::npos ? "" : file.substr(file.rfind('.'));
}

std::string WithoutPart(const std::string& path) { return path.substr(0, path.find(':')); }

}  // namespace

// Half of the hardware's threads, but one to four: 6 give 3 workers, 16 give 4, and an unknown
// number, reported as 0, gives 1.
LaterLoads::LaterLoads(Resources& resources)
    : m_resources(resources), m_workers(std::clamp(std::thread::hardware_concurrency() / 2, 1u, 4u)) {
    World::Current().AddStep(Stage::Input, "resources", [this](float) { Step(); });
}

void LaterLoads::AddDecoder(const std::string& extension, Decoder decoder) {
    // Changes a copy, since workers may be going through the present map. A pointer from
    // FindDecoder may not outlive this call.
    auto decoders = std::make_shared<Decoders>(*m_decoders);
    (*decoders)[extension] = std::move(decoder);
    m_decoders = std::move(decoders);
}

const LaterLoads::Decoder* LaterLoads::FindDecoder(const std::string& file) const {
    auto found = m_decoders->find(ExtensionOf(file));
    return found == m_decoders->end() ? nullptr : &found->second;
}

void LaterLoads::Add(Asked asked, const std::optional<std::string>& file, Done done) {
    auto load = std::make_shared<Load>(Load{std::move(asked), std::move(done)});
    m_loads.push_back(load);
    if (file) AddFile(load, load->asked.source, *file);
    AddNeeds(load);
}

void LaterLoads::DropScenes() {
    std::erase_if(m_loads, [](const LoadPtr& load) {
        if (load->asked.kind) return false;
        load->done = nullptr;  // files may still know the load
        return true;
    });
}

// The content is moved out, so a second call gives null, as for a file that isn't ready. A fault
// stays and is thrown each time.
std::shared_ptr<void> LaterLoads::Take(const AssetSource& source, const std::string& file) {
    auto found = m_files.find({&source, Lower(file)});
    if (found == m_files.end() || !found->second.ready) return nullptr;
    Decoded& decoded = found->second.decoded;
    if (!decoded.fault.empty()) throw std::runtime_error(decoded.fault);
    return std::exchange(decoded.content, nullptr);
}

bool LaterLoads::FindIn(const std::shared_ptr<AssetSource>& source, const AssetNeed& need, const Decoders& decoders,
                        std::vector<Found>& found) {
    std::string path = WithoutPart(need.path);
    size_t before = found.size();
    // Tries every known extension, and several may match: "ui/icon" can bring both a picture and
    // its description.
    for (auto& [extension, decoder] : decoders)
        if (source->Has(path + extension))
            found.push_back({source, path, extension, decoder.kind ? decoder.kind : need.kind});
    return found.size() > before;
}

/// On a worker.
LaterLoads::Decoded LaterLoads::Decode(const FileDecoder& decode, std::shared_ptr<AssetSource> source, std::string file,
                                       const Decoders& decoders) {
    Decoded decoded{std::move(source), std::move(file)};
    try {
        auto bytes = decoded.source->Read(decoded.file);
        if (!bytes) throw std::runtime_error("it can't be read");
        DecodedFile made = decode(decoded.file, std::move(*bytes), *decoded.source);
        decoded.content = std::move(made.content);
        // Only the file's own source is searched here, because the index of bundles is the main
        // thread's. The rest waits in `elsewhere` for AddNeeds.
        for (AssetNeed& need : made.needs)
            if (!FindIn(decoded.source, need, decoders, decoded.found)) decoded.elsewhere.push_back(std::move(need));
    } catch (const std::exception& e) {
        // Kept as text, so that the main thread can throw it from Take.
        decoded.fault = e.what();
    }
    return decoded;
}

void LaterLoads::AddFile(const LoadPtr& load, const std::shared_ptr<AssetSource>& source, const std::string& name) {
    File& file = m_files[{source.get(), Lower(name)}];
    // A file counts once for each load, which also ends circles of files that refer to each other.
    if (!load->files.insert(&file).second) return;
    if (file.ready) return load->ready.push_back(&file);
    ++load->missing;
    file.waiting.push_back(load);
    // The first load to wait has started the work already; later ones just join the list.
    if (file.waiting.size() > 1) return;
    // Keeps the source alive as long as the entry, whose key holds only its address.
    file.decoded.source = source;
    m_workers.Run(
        [this, decoders = m_decoders, decode = FindDecoder(name)->decode, source = source, name = name]() mutable {
            m_decoded.Put(Decode(decode, std::move(source), std::move(name), *decoders));
        });
}

void LaterLoads::AddFile(const LoadPtr& load, const Found& found) {
    // What is there already has all that it refers to.
    if (found.kind && m_resources.FindTaken(*found.source, found.path, *found.kind)) return;
    if (found.kind) load->parts.push_back({found.source, found.path, found.kind});
    AddFile(load, found.source, found.path + found.extension);
}

void LaterLoads::AddNeeds(const LoadPtr& load) {
    while (!load->ready.empty()) {
        const File& file = *load->ready.back();
        load->ready.pop_back();
        AddNeeds(load, file);
    }
}

void LaterLoads::AddNeeds(const LoadPtr& load, const File& file) {
    for (const Found& found : file.decoded.found) AddFile(load, found);
    for (const AssetNeed& need : file.decoded.elsewhere) {
        std::vector<Found> found;
        // Open bundles go before the built-in resources, which are asked only when no bundle has
        // the file and the worker hasn't searched them already.
        for (auto& [extension, decoder] : *m_decoders)
            if (auto bundle = m_resources.m_bundles->Find(WithoutPart(need.path) + extension))
                found.push_back({bundle, WithoutPart(need.path), extension, decoder.kind ? decoder.kind : need.kind});
        if (found.empty() && file.decoded.source != m_resources.m_source)
            FindIn(m_resources.m_source, need, *m_decoders, found);
        for (const Found& one : found) AddFile(load, one);
    }
}

void LaterLoads::Arrive(Decoded decoded) {
    auto found = m_files.find({decoded.source.get(), Lower(decoded.file)});
    if (found == m_files.end() || found->second.ready) return;  // nobody waits for it any more
    File& file = found->second;
    file.decoded = std::move(decoded);
    file.ready = true;
    for (const LoadPtr& load : std::exchange(file.waiting, {})) {
        --load->missing;
        if (!load->done) continue;  // it was dropped
        load->ready.push_back(&file);
        AddNeeds(load);
    }
}

void LaterLoads::LoadPart(Load& load, const Asked& part) {
    auto asset = m_resources.LoadFrom(*part.source, part.path, *part.kind);
    if (!asset) return;
    load.asset = asset;
    load.held.push_back(asset);
    WarmUp(load, asset, *part.kind);
}

void LaterLoads::WarmUp(Load& load, const AssetPtr<Asset>& asset, const std::type_info& kind) {
    for (auto& warmUp : m_resources.m_kinds[kind].warmUps) warmUp(asset, load.steps);
    for (auto& work : std::exchange(load.steps.forWorkers, {})) {
        // Counted before the work is handed over, so that Step can't see zero too early. The
        // counter is shared because a dropped load may go before its work ends.
        ++*load.working;
        m_workers.Run([work = std::move(work), working = load.working] {
            work();
            --*working;
        });
    }
}

void LaterLoads::Begin(Load& load) {
    load.begun = true;
    // What others refer to comes first.
    std::reverse(load.parts.begin(), load.parts.end());
    if (load.asked.kind) load.parts.push_back(load.asked);
    // The steps keep references into `parts`, which may not grow from here on; nothing is missing
    // by now, so no file adds to it.
    for (const Asked& part : load.parts)
        load.steps.push_back([this, &load, &part] {
            // If this part fails, the asset of the step before must not pass for the result.
            load.asset = nullptr;
            LoadPart(load, part);
        });
    if (!load.asked.kind) load.steps.push_back([this, &load] { WarmUpScene(load); });
}

void LaterLoads::WarmUpScene(Load& load) {
    const auto& [source, path, kind] = load.asked;
    const auto file = m_files.find({source.get(), Lower(path + ".json")});
    if (file == m_files.end() || !file->second.decoded.content) return;
    // Shares the content without taking it, so Take can still hand it out.
    auto json = std::static_pointer_cast<nlohmann::json>(file->second.decoded.content);
    WarmUp(load, std::make_shared<SceneText>(path, source, std::move(json)), typeid(SceneText));
}

void LaterLoads::Step() {
    for (Decoded& decoded : m_decoded.TakeAll()) Arrive(std::move(decoded));
    auto end = Clock::now() + mostOfAFrame;
    // What a callback asks for begins with the next frame.
    for (size_t count = m_loads.size(); count > 0 && !m_loads.empty(); --count) {
        LoadPtr load = m_loads.front();
        if (load->missing) return;
        if (!load->begun) Begin(*load);
        while (load->next < load->steps.size()) {
            // Moved out first, since a step may append others through WarmUp and so relocate the
            // list. With steps of 2 ms, two run in a frame, and `next` resumes at the third.
            auto step = std::move(load->steps[load->next++]);
            World::Guarded("Loading a resource", step);
            if (load->next < load->steps.size() && Clock::now() > end) return;
        }
        if (*load->working > 0) return;
        // Removed before the callback, which may add loads or call DropScenes without touching the
        // one that is running.
        m_loads.pop_front();
        World::Guarded("Loaded resource", [&] { load->done(load->asset); });
        if (Clock::now() > end) break;
    }
    if (m_loads.empty()) m_files.clear();
}

}  // namespace engine
