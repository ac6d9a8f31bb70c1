#include "formats/AgentDocument.h"

void AgentBlock::MarkChanged()
{
    sourceValid = false;
    sourceData = {};
    sourceCompressedData = {};
}

const std::string* AgentDocument::GetScript(const AgentScriptId& id) const
{
    if (id.block < 0 || static_cast<std::size_t>(id.block) >= blocks.size())
        return nullptr;
    const AgentBlock& block = blocks[static_cast<std::size_t>(id.block)];
    if (id.kind == AgentScriptId::Remove)
        return block.removeScript ? &*block.removeScript : nullptr;
    if (id.kind != AgentScriptId::Install || id.index < 1 ||
        static_cast<std::size_t>(id.index) > block.installScripts.size())
        return nullptr;
    return &block.installScripts[static_cast<std::size_t>(id.index) - 1];
}

std::string* AgentDocument::GetScript(const AgentScriptId& id)
{
    return const_cast<std::string*>(std::as_const(*this).GetScript(id));
}
