#pragma once

#include <memory>
#include <string>
#include <vector>

struct lua_State;

namespace demo {

/// The tables of the client's scripts, which the game server keeps to as well.
class Tables {
public:
    /// Throws when the scripts can't be run.
    explicit Tables(const std::string& contentFolder);

    const std::string contentFolder;
    /// 1 for true. `otherwise` also where the column holds no number.
    double Number(const char* table, int row, const char* column, double otherwise = 0) const;
    /// Empty where the column holds none.
    std::string Text(const char* table, int row, const char* column) const;
    /// Numbers in a text like '9002,9003', or in a list.
    std::vector<int> List(const char* table, int row, const char* column) const;
    /// In their order.
    std::vector<int> Rows(const char* table) const;

private:
    /// Leaves the value on the stack.
    void Push(const char* table, int row, const char* column) const;

    std::unique_ptr<lua_State, void (*)(lua_State*)> m_state;
};

}  // namespace demo
