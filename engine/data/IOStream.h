#pragma once

#include <memory>
#include <string>
#include <string_view>

namespace GAME {

// A stream of named values in nested blocks that reads or writes with the same calls, so that one function can both
// save and load. Keys may repeat within a block and are taken in order; a missing key reads as 0, false or empty.
class IOStream {
public:
    virtual ~IOStream() = default;

    virtual void Begin() = 0;
    virtual void End() = 0;
    virtual bool IsReading() const = 0;

    virtual void Stream(const char* key, std::string& value) = 0;
    virtual void Stream(const char* key, std::wstring& value) = 0;
    virtual void Stream(const char* key, bool& value) = 0;
    virtual void Stream(const char* key, int& value) = 0;
    virtual void Stream(const char* key, unsigned& value) = 0;
    virtual void Stream(const char* key, float& value) = 0;

    // True if nothing is left in the block or the last read found nothing. Use it to end a loop over a count that came
    // from the stream.
    virtual bool AtEnd() const = 0;
};

// An IOStream over TOML text in memory, which hosts use to dump and load characters. Blocks are stored under the key
// "block", so no value may use that key.
class PropertyStream : public IOStream {
public:
    PropertyStream();  // a stream for writing
    // A stream for reading. Text that doesn't parse is logged under `name` and gives an empty stream.
    explicit PropertyStream(std::string_view text, const std::string& name = "properties");
    ~PropertyStream() override;

    std::string GetText() const;

    void Begin() override;
    void End() override;
    bool IsReading() const override;
    void Stream(const char* key, std::string& value) override;
    void Stream(const char* key, std::wstring& value) override;
    void Stream(const char* key, bool& value) override;
    void Stream(const char* key, int& value) override;
    void Stream(const char* key, unsigned& value) override;
    void Stream(const char* key, float& value) override;
    bool AtEnd() const override;

private:
    struct Tree;
    std::unique_ptr<Tree> m_tree;
};

}  // namespace GAME
