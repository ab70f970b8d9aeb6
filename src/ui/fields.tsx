import type { ComponentChildren } from 'preact';
import { useId, useState } from 'preact/hooks';
import { Icon, type IconName } from './icon';
import './fields.css';

interface TextFieldProps {
  readonly label: string;
  readonly value: string;
  /** What is wrong with it. */
  readonly error?: string;
  readonly icon?: IconName;
  /** Shows the label in the empty field instead of above it. */
  readonly labelInside?: boolean;
  readonly readOnly?: boolean;
  readonly type?: 'text' | 'email' | 'password';
  /** What a password manager may fill in. */
  readonly autocomplete?: string;
  onInput(value: string): void;
}

/** One line of text. A password can be looked at. */
export function TextField(props: TextFieldProps) {
  const {
    label,
    value,
    error,
    icon,
    labelInside,
    readOnly = false,
    type = 'text',
    autocomplete = 'off',
    onInput,
  } = props;
  const id = useId();
  const [isShown, setShown] = useState(false);
  const isPassword = type === 'password';
  return (
    <div class={`field ${error ? 'wrong' : ''} ${labelInside ? 'centred' : ''}`}>
      {!labelInside && (
        <label class="B15M" for={id}>
          {label}
        </label>
      )}
      <div class="field-box well">
        {icon && <Icon name={icon} weight="bold" />}
        <input
          id={id}
          type={(isPassword && isShown ? 'text' : type) as 'text'}
          value={value}
          onInput={({ currentTarget }) => onInput(currentTarget.value)}
          autocomplete={autocomplete}
          autocapitalize="off"
          autocorrect="off"
          spellcheck={false}
          readOnly={readOnly}
          {...(labelInside && { placeholder: label, 'aria-label': label })}
          {...(error && { 'aria-invalid': true, 'aria-describedby': `${id}error` })}
        />
        {isPassword && (
          <button
            type="button"
            class="field-eye"
            aria-label={isShown ? 'Hide the password' : 'Show the password'}
            onClick={() => setShown(!isShown)}
          >
            <Icon name={isShown ? 'eye' : 'eye-slash'} weight="bold" />
          </button>
        )}
      </div>
      {error && (
        <p class="field-error B17M" id={`${id}error`}>
          <Icon name="warning-circle" weight="fill" />
          {error}
        </p>
      )}
    </div>
  );
}

/** Fields that go together, by their last key or by Enter. Whoever gets them judges them, not the browser. */
export function FormBody({ children, onSubmit }: { children: ComponentChildren; onSubmit(): void }) {
  return (
    <form
      noValidate
      onSubmit={(event) => {
        event.preventDefault();
        onSubmit();
      }}
    >
      {children}
    </form>
  );
}
