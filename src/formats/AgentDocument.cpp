#include "formats/AgentDocument.h"

#include "formats/Positions.h"

const std::string* AgentDocument::GetScript(const AgentScriptId& id) const
{
    const AgentBlock* block = ItemAt(blocks, id.block);
    if (!block)
        return nullptr;
    if (id.kind == AgentScriptId::Remove)
        return block->removeScript ? &*block->removeScript : nullptr;
    if (id.kind != AgentScriptId::Install || id.index < 1)
        return nullptr;
    return ItemAt(block->installScripts, id.index - 1);
}

std::string* AgentDocument::GetScript(const AgentScriptId& id)
{
    return const_cast<std::string*>(std::as_const(*this).GetScript(id));
}
