/*
 * Renders the current message by letting the caller decide both the grouping and the components.
 * MessageParts reads the content from the message context, asks `group` for lists of indices, and
 * passes each part to Part, which picks the renderer by type or tool name.
 */
import type { ComponentType, ReactNode } from 'react';
import { useMessage } from './Messages';
import type { ContentPart, PartGroup, ToolCallPart } from './viewMessage';

type PartOf<Type extends ContentPart['type']> = Extract<ContentPart, { type: Type }>;

/** The components for a message's content: one per kind of part, per special tool, and for a group. */
export type PartRenderers = {
  [Type in Exclude<ContentPart['type'], 'tool-call'>]: ComponentType<PartOf<Type>>;
} & {
  tools: Record<string, ComponentType<ToolCallPart>>;
  tool: ComponentType<ToolCallPart>;
  group: ComponentType<{ parts: ContentPart[]; children: ReactNode }>;
};

function Part({ part, renderers }: { part: ContentPart; renderers: PartRenderers }) {
  if (part.type === 'tool-call') {
    const { tool, tools } = renderers;
    // The own-property check keeps a tool named like an inherited member, such as "constructor",
    // from finding that member. Tools without an entry use the general one.
    const Tool = Object.hasOwn(tools, part.toolName) ? (tools[part.toolName] ?? tool) : tool;
    return <Tool {...part} />;
  }
  // TypeScript cannot tie the looked-up renderer to this part's type, hence the cast.
  const Renderer = renderers[part.type] as ComponentType<ContentPart>;
  return <Renderer {...part} />;
}

interface MessagePartsProps {
  group: (parts: ContentPart[]) => PartGroup[];
  renderers: PartRenderers;
}

/** The content of the current message, grouped. */
export function MessageParts({ group, renderers }: MessagePartsProps) {
  const { content } = useMessage();
  return group(content).map(({ groupKey, indices }) => {
    // An index outside the content gives undefined and is dropped.
    const parts = indices.map((at) => content[at]).filter((part) => part !== undefined);
    const rendered = parts.map((part, at) => <Part key={indices[at]} part={part} renderers={renderers} />);
    const Group = renderers.group;
    return groupKey ? (
      <Group key={groupKey} parts={parts}>
        {rendered}
      </Group>
    ) : (
      rendered
    );
  });
}
