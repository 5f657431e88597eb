#pragma once

#include "client/core/CoreEntry.h"
#include "client/core/LogMgr.h"
#include "client/start/Program.h"
#include "engine/resource/Resources.h"
#include "tests/support/engine/TestFolder.h"
#include "tests/support/engine/TestWorld.h"

/// Folders that outlive the world, which writes into them to its end.
struct ClientFolders {
    TestFolder data, content;
};

/// A world with the client's types and its shipped content, in the state of a new process. Nothing is started. The
/// tests run in the repository's own folder.
class ClientWorld : public ClientFolders, public TestWorld {
public:
    ClientWorld() {
        engine::files::SetDataFolder(data.Path());
        Orvex::RegisterTypes();
        Orvex::LogMgr::EnableLog = true;
    }
    ~ClientWorld() { Orvex::LogMgr::EnableLog = false; }

    /// From the first call on the client's content is a folder of the test's own: the keys and what is put there.
    void Put(const std::string& file, std::string_view text) {
        if (!engine::files::Exists(content.Path("keys"))) {
            engine::files::Write(content.Path("keys"), engine::files::Read("content/keys").value(), false);
            world.Module<engine::Resources>().SetFolder(content.Path());
        }
        engine::files::Write(content.Path(file), engine::AsBytes(text), false);
    }
};
